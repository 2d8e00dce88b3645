#include "Figures.h"

int main(int argc, char** argv) {
    return printFigures(argc, argv);
}

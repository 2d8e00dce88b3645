// bench-sqlserver [TEXT]: all marks, or those with that text in their name.
#include "support/Marks.h"

int main(int argc, char** argv) {
    return Mark::runAll(argc > 1 ? argv[1] : "");
}

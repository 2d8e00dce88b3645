#include "support/Marks.h"

int main() {
    return Mark::runAll();
}

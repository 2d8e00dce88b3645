// Ratios of painting the grids; main() of this folder prints them.
#pragma once

#include <vector>

struct PaintRatio {
    const char* name;
    double value, mark;
};

std::vector<PaintRatio> paintBench();  // needs a QApplication

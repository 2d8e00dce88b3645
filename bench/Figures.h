// Figures that a benchmark program prints, one a line: name, measured value, the mark it must keep, separated by tabs.
// A file of bench/ holds `static const Figure name{"…", mark, [] { return value; }};`; the program of its folder runs
// all.
#pragma once

#include <chrono>
#include <cstdio>
#include <cstring>
#include <functional>
#include <vector>

struct Figure {
    const char* name;
    double mark;
    std::function<double()> measure;

    Figure(const char* figureName, double highest, std::function<double()> work)
        : name(figureName), mark(highest), measure(std::move(work)) {
        all().push_back(this);
    }
    Figure(const Figure&) = delete;
    Figure& operator=(const Figure&) = delete;

    static std::vector<const Figure*>& all() {
        static std::vector<const Figure*> figures;
        return figures;
    }
};

// The quickest of several runs: what else the machine does only ever adds.
inline double seconds(const std::function<void()>& work, int runs = 5) {
    double best = 1e9;
    for (int run = 0; run < runs; ++run) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

// An argument names the figures to run by a part of their name.
inline int printFigures(int argc, char** argv) {
    for (const Figure* figure : Figure::all()) {
        if (argc > 1 && !std::strstr(figure->name, argv[1])) continue;
        const double value = figure->measure();
        std::printf("%s\t%.2f\t%.2f\n", figure->name, value, figure->mark);
        std::fflush(stdout);
    }
    return 0;
}

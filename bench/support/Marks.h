// Measurements with a limit. A file makes a static Mark for each; runAll() measures them one after the other and prints
// each figure once it is there: name, value, limit. Times are compared within one run, so a slow machine changes
// nothing. What is the same on every machine, such as a number of round trips, is a test instead.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <string>
#include <vector>

// SUITE_TRIAL=1 runs everything once on little data, as ./test does: to see that it reaches its end. Figures are worth
// nothing then, and no limit is judged.
inline bool isTrial() {
    return std::getenv("SUITE_TRIAL") != nullptr;
}

// A number of rows, calls or rounds: a hundredth of it in a trial.
inline int scaled(int full) {
    return isTrial() ? std::max(1, full / 100) : full;
}

class Mark {
public:
    Mark(std::string name, double limit, std::function<double()> measure)
        : m_name(std::move(name)), m_limit(limit), m_measure(std::move(measure)) {
        all().push_back(this);
    }

    static int runAll(const std::string& named = {}) {  // those with that text in their name
        int broken = 0;
        for (const Mark* mark : all()) {
            if (mark->m_name.find(named) == std::string::npos) continue;
            const double value = mark->m_measure();
            const bool isBroken = !isTrial() && !(value <= mark->m_limit);
            std::printf("%s\t%.2f\t%.2f%s\n", mark->m_name.c_str(), value, mark->m_limit, isBroken ? "\tBROKEN" : "");
            std::fflush(stdout);
            broken += isBroken;
        }
        if (broken > 0) std::printf("%d marks are broken.\n", broken);
        return broken > 0;
    }

private:
    static std::vector<Mark*>& all() {
        static std::vector<Mark*> marks;
        return marks;
    }
    std::string m_name;
    double m_limit;
    std::function<double()> m_measure;
};

// Seconds of one call: the best of several rounds, which is the one that nothing disturbed.
template <class Work>
double secondsOf(int calls, Work&& work, int rounds = 7) {
    double best = 1e9;
    for (int round = 0; round < scaled(rounds); ++round) {
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < scaled(calls); ++i) work();
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count() / scaled(calls));
    }
    return best;
}

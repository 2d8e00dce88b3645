// Measurements with a limit. A file makes a static Mark for each; runMarks() measures them all and ends with one line
// each: name, value, limit. Times are compared within one run, so a slow machine changes nothing.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <functional>
#include <string>
#include <vector>

class Mark {
public:
    Mark(std::string name, double limit, std::function<double()> measure)
        : m_name(std::move(name)), m_limit(limit), m_measure(std::move(measure)) {
        all().push_back(this);
    }

    static int runAll(const std::string& named = {}) {  // those with that text in their name
        bool kept = true;
        std::string lines;
        for (const Mark* mark : all()) {
            if (mark->m_name.find(named) == std::string::npos) continue;
            const double value = mark->m_measure();
            kept = kept && value <= mark->m_limit;
            char numbers[64];
            std::snprintf(numbers, sizeof numbers, "\t%.2f\t%.2f\n", value, mark->m_limit);
            lines += mark->m_name + numbers;
        }
        std::fputs(lines.c_str(), stdout);
        return kept ? 0 : 1;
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
    for (int round = 0; round < rounds; ++round) {
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < calls; ++i) work();
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count() / calls);
    }
    return best;
}

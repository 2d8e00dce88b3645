// The time of work that waits for nothing: the best of some rounds.
#pragma once

#include "support/Marks.h"

#include <ctime>

// By the thread's own clock: on a busy machine a long run is interrupted where a short one gets through.
template <class Work>
double workSeconds(Work&& work, int rounds = 1) {
    const auto now = [] {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
    };
    double best = 1e9;
    for (int round = 0; round < scaled(rounds); ++round) {
        const double start = now();
        work();
        best = std::min(best, now() - start);
    }
    return best;
}

// Work that is cut off at each of its writes, see EveryWriteTest.cpp.
#pragma once

#include "Bookkeeper.h"

#include <ostream>
#include <vector>

struct Work {
    const char* name;
    void (*before)(Bookkeeper&);  // on fresh data, in a program of its own
    void (*leadsTo)(Bookkeeper&);
    void (*writes)(Bookkeeper&);
    int sample = 0;             // so many calls are tried in ./test
    bool endsAtStart = false;   // the next start does the rest, so nothing is ever as before
    bool needsOptions = false;  // its windows are for some kinds of business only
};

inline void PrintTo(const Work& work, std::ostream* out) {
    *out << work.name;
}

// Counts, production, serial numbers, settling and notes.
const std::vector<Work>& worksOfTrades();
void switchesTradesOn(Bookkeeper& she);

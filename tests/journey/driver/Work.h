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
    void (*mends)(Bookkeeper&) = nullptr;  // does what an open reminder says
    bool endsAtStart = false;   // the next start does this work by itself, even if the cut comes before the first write
    bool needsOptions = false;  // the work's windows are for some kinds of business only
};

// The newest document of a window. Of sales and purchases without a voucher the window tells by itself.
template <const auto& entry, bool isTold = false>
void savesAgain(Bookkeeper& she) {
    she.chooses(entry);
    if (isTold) she.reads("فاقد سند").presses("Enter");
    she.isIn(QString(entry).section(' ', 0, 0)).presses("Ctrl+End Ctrl+S Esc");
}

inline void PrintTo(const Work& work, std::ostream* out) {
    *out << work.name;
}

// Counts, production, serial numbers, settling and notes.
const std::vector<Work>& worksOfTrades();
const std::vector<Work>& worksOfOffice();  // vouchers, cheques, codes, settings
void switchesTradesOn(Bookkeeper& she);

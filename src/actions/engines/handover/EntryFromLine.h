// The way from a voucher line to the data-entry window that posted it. That kind of window installs the function.
#pragma once

class GridTable;

struct EntryToShow {
    int ObjectId = 0, SanadNum = 0;
    const GridTable* Grid = nullptr;  // the list whose row names the document; null: a new document
    int Row = 0;
    bool viewOnly = false;
};

inline void (*showEntryFromVoucher)(const EntryToShow& document) = nullptr;  // returns when the window closes

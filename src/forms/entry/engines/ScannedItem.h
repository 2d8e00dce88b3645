// Scans in windows whose rows name goods. A cell that finds goods takes its scan itself. A scan in any other cell is
// taken out of it, and begins the next row, or leads to the row of its item where the goods are given.
#pragma once

#include "forms/entry/EntryCall.h"

// `column`: into which the keys were typed, null where nothing could be typed. False: this was no scan.
bool takeScan(const EntryCall& call, const TZyColumn* column, const QString& keys);

// Scans in windows whose rows name goods. A cell that finds goods takes a scan itself. A scan in any other cell is
// taken out of the cell, and begins the next row. If the window's goods are given, the scan leads to the row of its
// item.
#pragma once

#include "forms/entry/EntryCall.h"

// `column`: the one into which the keys were typed; null if nothing could be typed. False: the keys were no scan.
bool takeScan(const EntryCall& call, const TZyColumn* column, const QString& keys);

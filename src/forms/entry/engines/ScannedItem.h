// What is scanned into a window whose rows name goods. Cells that find goods take their scans themselves; of the others
// it is taken out: it begins the next row, or leads to the row of its item where the goods are given.
#pragma once

#include "forms/entry/EntryCall.h"

// `column`: into which the keys were typed, null where nothing could be typed. False: this was no scan.
bool takeScan(const EntryCall& call, const TZyColumn* column, const QString& keys);

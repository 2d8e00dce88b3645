// A code with children isn't picked any more, so what was booked on it before stays there alone.
#pragma once

#include "actions/engines/codes/CodedTable.h"

// Whether a code without children is a group of goods whose first item is still to come: it has nothing that is sold.
bool awaitsGoods(const CodedTable& table, const QString& code);

// Asks before the first child makes a group of a code that has entries, or of an item that is sold. False: the user
// declines, or settings, users, banks or forms book on the code.
bool mayGetChildren(const CodedTable& table, const QString& code);

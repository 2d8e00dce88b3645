// A code with children isn't picked any more, so what was booked on it before stays there alone.
#pragma once

#include "actions/engines/codes/CodedTable.h"

// Asks before an account or item gets its first child, which makes it a group.
bool mayGetChildren(const CodedTable& table, const QString& code);

// A code with children isn't picked any more, so what was booked on it before stays there alone.
#pragma once

#include "actions/engines/codes/CodedTable.h"

bool mayGetChildren(const CodedTable& table, const QString& code);  // asks when its first one would do that

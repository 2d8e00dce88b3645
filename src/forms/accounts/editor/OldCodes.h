// Taking over the codes of an earlier bookkeeping. Its tables know no parents: they follow from the length of a code.
#pragma once

#include "actions/engines/codes/CodedTable.h"

void replaceByOldCodes(const CodedTable& table, const QString& oldTable);  // all rows, or none

// The ledger of an account, from the key that ends its filter to the painted rows.
#pragma once

#include "Office.h"

class GridTable;

using RowCheck = std::function<void(GridTable& rows)>;

void timeLedger(Stopwatch& watch, const QString& account, const RowCheck& check);
void timeBankLines(Stopwatch& watch, const QString& account, const RowCheck& check);  // the same beside a statement

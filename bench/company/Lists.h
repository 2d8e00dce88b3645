// The ledger of an account, from the key that ends its filter to the painted rows.
#pragma once

#include "Office.h"

class GridTable;

using RowCheck = std::function<void(GridTable& rows)>;

// `typed` goes into the first fields of the list's filter.
void timeList(Stopwatch& watch, const std::function<void()>& open, const QStringList& typed, const RowCheck& check);
void timeOpening(Stopwatch& watch, const std::function<void()>& open,
                 const RowCheck& check);  // of one without a filter
void timeLedger(Stopwatch& watch, const QString& account, const RowCheck& check);
// The same beside a bank's statement; `period` is the year, or its first and last day.
void timeBankLines(Stopwatch& watch, const QString& account, const RowCheck& check, const QStringList& period = {});

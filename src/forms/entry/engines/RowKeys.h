// The key of a row, "$value$value$", by which a check knows that a loaded row still holds the number it came with.
#pragma once

#include "forms/entry/EntryCall.h"

// `names` is a list with commas: one with a dot names a value, any other a column by its display name.
QString rowKey(const Call& call, const QString& names, int row);

void rememberRowKeys(EntryCall& call);  // of all rows, by the names in the definition's EditRowP1
bool rowKeepsItsKey(const EntryCall& call, const QString& names);  // the current one, of a loaded document

// Texts that can be typed into each row, by GridTable::rowId(). The row that waits for typing has none.
QHash<int, QStringList> typedRows(const GridTable& grid);

QStringList textsAbove(const GridTable& grid);  // what can be typed above the rows, such as the date and cash account
QString dayOnShow(const GridTable& grid);       // the receipt's date, which stands above its rows; "": it has none
// Whether further payers are rather the next day's: the stored receipt on show is of another day than the working date,
// and was saved on an earlier one or only looked at.
bool isEarlierDays(const EntryState& state);

// Writes the rows of a grid into the table of its definition. Values of the working period are those of the session,
// whatever the grid holds. Key fields are named by the display name of their column.
#pragma once

#include <QString>

class GridTable;
class TFormInfo;

// Updates every row that has a key, all or none, and adds each to the history table when one is named. The last row is
// left out while it lacks a required value.
bool SaveGridRowsWithHistory(TFormInfo& form, GridTable& grid, const QString& keyField, const QString& historyTable);

// Updates the current row or inserts it and takes over its new key. "Table-x" keeps the row's own year and month.
// False: its key is no longer in the table; the user was told. alertFlag "0" keeps a success quiet.
bool SaveCurrentGridRow(TFormInfo& form, GridTable& grid, const QString& keyField, const QString& table,
                        const QString& alertFlag);

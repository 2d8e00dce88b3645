// What the row of a document takes over from the item that was chosen for it: "Name=MaterialName,Fi@=Price1". A sign
// behind the target says when; the table in ItemFields.cpp lists them. "Batch@=": another item empties it.
#pragma once

#include <QString>

class GridTable;
class TFormInfo;

// Without a code the plain targets of the current row are emptied. Sets ItemChangedFlag: 1 for another item than
// before, whose values then replace those of the row. Targets "Top." change every row of the grid.
void fillItemFields(const QString& fieldMap, const QString& table, const QString& code, GridTable& grid,
                    TFormInfo& form);

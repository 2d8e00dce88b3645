// Copies fields of the chosen item into a document's row: "Name=MaterialName,Fi@=Price1". A sign behind the target
// tells when; the table in ItemFields.cpp lists the signs. "Batch@=" empties the target when the row gets another item.
#pragma once

#include <QString>

class GridTable;
class TFormInfo;

// Without a code the plain targets of the current row are emptied. Sets ItemChangedFlag: 1 for another item than
// before, whose values then replace those of the row. Targets "Top." change every row of the grid.
void fillItemFields(const QString& fieldMap, const QString& table, const QString& code, GridTable& grid,
                    TFormInfo& form);

// Rows of a spreadsheet into a grid.
#pragma once

#include "session/Texts.h"
#include "toolkit/table/PastedInto.h"

#include <QStringList>

class GridTable;

inline constexpr Phrase emptySheet{u"این برگه سطری ندارد", u"The sheet has no rows", u"لا تحتوي الورقة على أسطر"};
QStringList fieldsInOrder(const GridTable& grid);  // past the column of ticks

// Enters a sheet like a pasted list, which the user sees first. Rows that nobody types, as those of a report or of a
// bank's statement, are replaced. `order`: fields for the sheet's columns, whatever their titles say.
void enterSheet(GridTable& grid, QList<QStringList> sheet, PastedInto window, const QStringList& order = {});
void ImportExcelSheetToGrid(int sheetNumber, const QString& fileName, GridTable& grid, const PastedInto& window = {});

// Changes one column in the rows whose key is that of the sheet's row at the same place; columns by display name. False
// when one is missing on either side or a value didn't fit: the user reads which, and nothing has changed.
bool updateFromSheet(GridTable& grid, const QList<QStringList>& sheet, const QString& keyName,
                     const QString& valueName);

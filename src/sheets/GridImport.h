// Rows of a spreadsheet into a grid: shown first, then taken all or not at all. The first filled row of the sheet holds
// titles.
#pragma once

#include "toolkit/table/TitledList.h"

#include <optional>

class GridTable;
class TZyColumn;

// A cell of a sheet as this column keeps it; nothing when it doesn't fit there.
std::optional<QString> valueFromSheet(const TZyColumn& column, const QString& text);

// True also for a day in the order of other countries, which no column takes.
bool isWrittenDay(const QString& text);

// Columns are found by title; a sheet without any known title is taken in the order of the columns.
void ImportExcelSheetToGrid(int sheetNumber, const QString& fileName, GridTable& grid);

QString titlesOf(const GridTable& grid, const QList<int>& without = {});  // of the columns on show

// Which column of the grid each column of the sheet goes to, 0 for none.
struct TitledColumns {
    QList<int> columns;
    QString question = {};  // to the user; empty: the titles tell which column is which
};
TitledColumns columnsByTitle(GridTable& grid, const QList<QStringList>& sheet, const CodesInBooks& inBooks = noBooks);
QList<int> columnsByPosition(const GridTable& grid, int count);
QList<int> columnsInOrder(const GridTable& grid, const QStringList& titles);  // by title, never going back
// Empties the rows above the one that names columns of the grid: a shop's or an account's name, a day. Gives their
// texts. First and last names below it become one.
QStringList dropHead(GridTable& grid, QList<QStringList>& sheet);
QStringList sheetTitles(const QList<QStringList>& sheet);  // one for each column of the sheet's widest row

struct SheetImport {
    QList<int> columns;       // grid columns that the sheet fills
    QList<QStringList> rows;  // a value for each of `columns`
    QStringList ignored;      // titles that no column has
    QStringList leftOut;      // texts above the titles, repeated titles, and sums
};
QString namesOfRows(const QStringList& rows);  // the first ones, shortened

// Replaces the rows of the grid. False when a value didn't fit (the user reads which) or the user declined. Empty rows
// of the sheet are none here, unless the place of each row counts.
enum class EmptyRows { LeftOut, Kept };
bool fillFromSheet(GridTable& grid, const QList<QStringList>& sheet, const QList<int>& columns,
                   const QStringList& head = {}, EmptyRows emptyRows = EmptyRows::LeftOut,
                   const QString& question = {});
// Changes one column in the rows whose key is that of the sheet's row at the same place; columns by display name. False
// when one is missing on either side or a value didn't fit: the user reads which, and nothing has changed.
bool updateFromSheet(GridTable& grid, const QList<QStringList>& sheet, const QString& keyName,
                     const QString& valueName);

// Rows of a spreadsheet into a grid.
#pragma once

#include "toolkit/table/ListProposal.h"

#include <QSet>

// True also for a day in the order of other countries, which no column takes.
bool isWrittenDay(const QString& text);

inline const QString unnamed = QStringLiteral("…");  // title of columns that are read for the sake of others
QString titlesOf(const GridTable& grid);             // of the columns on show
QString namesOfRows(const QStringList& rows);        // the first ones, shortened
// Column of the grid for each of the sheet; 0: none.
QList<int> columnsByPosition(const GridTable& grid);
QList<int> columnsInOrder(const GridTable& grid, const QStringList& titles);  // by title, never going back

// `columns`: those of the grid for a sheet that is read by their order. Its first line has titles, unless it has
// figures.
SheetLines linesOfSheet(GridTable& grid, const QList<QStringList>& sheet, const QList<int>& columns = {});
// What a sheet has said of the rows that it has filled.
struct TakenCells {
    QSet<int> columns = {};                 // of the grid
    QSet<std::pair<int, int>> silent = {};  // columns and rows without a text that fits
    bool areRowsKnown = false;              // he has seen which of them the window doesn't have
    QString currency = {};                  // ending of the fields for money
    Amount vat = {};                        // per cent in the amounts

    bool says(int column, int row) const { return columns.contains(column) && !silent.contains({column, row}); }
};
// Shows the sheet as it will be entered, and replaces the rows of the grid. Nothing: the user declined, or it has
// nothing for this grid.
std::optional<TakenCells> fillFromSheet(GridTable& grid, const QList<QStringList>& sheet, const PastedInto& window,
                                        const QList<int>& columns = {});
// Columns are found by title; a sheet without any known title is taken in the order of the columns.
std::optional<TakenCells> ImportExcelSheetToGrid(int sheetNumber, const QString& fileName, GridTable& grid,
                                                 const PastedInto& window = {});

// Changes one column in the rows whose key is that of the sheet's row at the same place; columns by display name. False
// when one is missing on either side or a value didn't fit: the user reads which, and nothing has changed.
bool updateFromSheet(GridTable& grid, const QList<QStringList>& sheet, const QString& keyName,
                     const QString& valueName);

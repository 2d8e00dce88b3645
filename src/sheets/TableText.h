// Columns of a grid as a text that other programs read: titles first, then every row as it is stored.
#pragma once

#include <QList>
#include <QString>

class GridTable;

// Not hidden, nor the row that waits for typing, nor the blank one of an empty list.
bool isExported(const GridTable& grid, int row);
QString exportedText(const GridTable& grid, int column, int row);
QString tabbedText(const GridTable& grid, const QList<int>& columns);
QString htmlPage(const GridTable& grid, const QList<int>& columns, const QString& title);  // in the program's direction

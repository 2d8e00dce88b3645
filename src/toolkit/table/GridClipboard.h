// A block of cells as the text that spreadsheets exchange: cells separated by tabs, rows by line ends.
#pragma once

#include <QRect>
#include <QStringList>

#include <vector>

class GridTable;

// Of screen columns and rows; numbers without separators.
QString blockText(const GridTable& table, const QRect& block);

// The same for the program itself, which also gets the columns from which the cells were copied.
struct CopiedCells {
    QString text;
    QStringList fields = {}, titles = {};
    bool isFile = false;  // a spreadsheet, whose columns stand in the order of `fields` if it has any
};
QString blockText(const QList<QStringList>& rows);
void copyBlock(const GridTable& table, const QRect& block);
CopiedCells copiedCells();  // in the clipboard

std::vector<QStringList> readBlock(const QString& text);  // a cell in quotes may hold tabs and line ends
bool isBlock(const QString& text);                        // more than one cell
QString lineOf(const QString& text);                      // what a field takes, also of a cell of several lines

// Pasted lists with titles. The titles alone say where the list's columns go, in any order and in the words of this
// window or of other lists. If they leave open which figure is which, the user is asked.
#pragma once

#include <QStringList>

#include <vector>

class GridTable;

// `firstCol`: column of the screen at which the list's lines begin, if no title says otherwise.
bool haveTitles(GridTable& table, int firstCol, const std::vector<QStringList>& rows);

// Rows of a list without titles and sums, with the columns in the window's order, as if typed.
struct TitledList {
    std::vector<QStringList> rows;
    std::vector<int> places;  // columns of the screen; 0 for figures that have none in this window
    QString question;         // question to the user; empty if the titles are clear
    QStringList people = {};  // customers or suppliers of the lines, for whom the window has no column
};
TitledList arrangedByTitles(GridTable& table, const std::vector<QStringList>& rows, int firstCol);

// Where a pasted list has titles, they alone say where its columns go, in any order and in the words of the window or
// of other lists; where they leave open which figure is which, the user is asked.
#pragma once

#include <QStringList>

#include <vector>

class GridTable;

// The list's lines begin at this column of the screen, if no title says otherwise.
bool haveTitles(GridTable& table, int firstCol, const std::vector<QStringList>& rows);

// Rows without titles and sums, their columns in the order of the window, as somebody would type them.
struct TitledList {
    std::vector<QStringList> rows;
    std::vector<int> places;  // of those columns on the screen; 0 for figures that the window has no place for
    QString question;         // empty where the titles are clear
};
TitledList arrangedByTitles(GridTable& table, const std::vector<QStringList>& rows, int firstCol);

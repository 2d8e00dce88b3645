// Lists with titles, pasted or from a file. The titles alone say where the list's columns go, in any order and in the
// words of this window or of other lists. If they leave open which figure is which, the user is asked.
#pragma once

#include <QStringList>

#include <span>
#include <vector>

class GridTable;

// `firstCol`: column of the screen at which the list's lines begin, if no title says otherwise.
bool haveTitles(GridTable& table, int firstCol, const std::vector<QStringList>& rows);

// Number of titles that name a column of the table.
qsizetype countNamed(GridTable& table, const QStringList& titles);

// Place of the line that names most columns of the table, below the list's name, its date or titles of groups; else of
// the first line that isn't blank.
qsizetype titleLine(GridTable& table, std::span<const QStringList> rows);

// Rows of a list without titles and sums, with the columns in the window's order, as if typed.
struct TitledList {
    std::vector<QStringList> rows;
    std::vector<int> places;   // columns of the screen; 0 for figures that have none in this window
    QString question;          // question to the user; empty if the titles are clear
    std::vector<int> columns;  // the table's columns by the text's place in the list's lines; 0: none
    QStringList people = {};   // customers or suppliers of the lines, for whom the window has no column
};
// Files also fill columns that aren't on the screen, if they have the very titles of these.
enum class Targets { OnScreen, All };
TitledList arrangedByTitles(GridTable& table, const std::vector<QStringList>& rows, int firstCol,
                            Targets targets = Targets::OnScreen);

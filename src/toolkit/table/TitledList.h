// Lists with titles, pasted or from a file. The titles alone say where the list's columns go, in any order and in the
// words of this window or of other lists. If they leave open which figure is which, the user is asked.
#pragma once

#include "toolkit/table/KnownTexts.h"

#include <QStringList>

#include <functional>
#include <span>
#include <vector>

class GridTable;

// Whether half of a column's texts or more are in the books. `known`: what CodesInBooks has found of them.
bool areInBooks(const QStringList& texts, const QHash<QString, QString>& known);

bool countRows(const std::vector<QStringList>& rows, qsizetype across);  // the column counts the rows, 1, 2, 3 …

// `firstCol`: column of the screen at which the list's lines begin, if no title says otherwise.
bool haveTitles(GridTable& table, int firstCol, const std::vector<QStringList>& rows);

// Number of titles that name a column of the table.
qsizetype countNamed(GridTable& table, const QStringList& titles);

// Place of the line that names most columns of the table, below the list's name, its date or titles of groups; else of
// the first line that isn't blank.
qsizetype titleLine(GridTable& table, std::span<const QStringList> rows);

// Joins first and last names that stand in two columns below these titles.
void joinNames(std::span<QStringList> rows);

// Rows of a list without titles and sums, with the columns in the window's order, as if typed.
struct TitledList {
    std::vector<QStringList> rows;
    std::vector<int> places;   // columns of the screen
    QString question;          // question to the user; empty if the titles are clear
    std::vector<int> columns;  // the table's columns by the text's place in the list's lines; 0: none
    QStringList people = {};   // customers or suppliers of the lines, for whom the window has no column
    QStringList leftOut = {};  // "Left out: Discount (50)", figures that have no column in this window
};
// Files also fill columns that aren't on the screen, if they have the very titles of these.
enum class Targets { OnScreen, All };
TitledList arrangedByTitles(GridTable& table, std::vector<QStringList> rows, int firstCol,
                            Targets targets = Targets::OnScreen, const CodesInBooks& inBooks = noBooks);

// Lines of a list from a spreadsheet, a bill or another program: which of them are rows. Its name, its titles and its
// sums are none.
#pragma once

#include <QStringList>

#include <vector>

struct ListLines {
    std::vector<QStringList> all = {};  // of one width
    QStringList titles = {};            // of the columns; empty: the list has none
    std::vector<size_t> rows = {};      // places of the lines that may be entered
};

// A file takes the place of all rows of a window, and may fill what nobody types there.
struct SheetLines : ListLines {
    QList<int> columns = {};  // of the window, for those of a sheet that is read by their order; 0: none
};

// `ownTitles`: those of the window that takes the list.
ListLines readLines(std::vector<QStringList> block, const QStringList& ownTitles);

bool isBlank(const QStringList& texts);
bool isSum(const QStringList& texts);                 // "Total", and amounts
bool isWrittenCode(const QString& text);              // "103011", "A-7"
void markDecimals(ListLines& list, int across);       // "500.000" beside "1250000.000" isn't half a million
bool countsLines(const ListLines& list, int across);  // 1, 2, 3 … in front of the rows

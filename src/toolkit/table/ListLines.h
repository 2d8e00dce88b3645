// Lines of a list from a spreadsheet, a bill or another program: which of them are rows. Its name, its titles and its
// sums are none.
#pragma once

#include <QStringList>

#include <vector>

// What `of` has for each of them: texts, or lists of texts.
QStringList textsFrom(auto&& all, const auto& of) {
    QStringList texts;
    for (const auto& each : all) texts << of(each);
    return texts;
}

struct ListLines {
    std::vector<QStringList> all = {};  // of one width
    QStringList titles = {};            // of the columns; empty: the list has none
    std::vector<size_t> rows = {};      // places of the lines that may be entered
    QStringList head = {};              // what stands above the titles
};

// `ownTitles`: those of the window that takes the list.
ListLines readLines(std::vector<QStringList> block, const QStringList& ownTitles);
// A file whose columns have a known order. Its first line has titles, unless it has figures, and all others are rows.
ListLines linesInOrder(std::vector<QStringList> block);

bool isBlank(const QStringList& texts);
bool isSum(const QStringList& texts);                 // "Total", and amounts
bool isWrittenCode(const QString& text);              // "103011", "A-7"
void markDecimals(ListLines& list, int across);       // "500.000" beside "1250000.000" isn't half a million
void dropSigns(ListLines& list, int across);          // "-900" below "Withdrawal" is 900, if all are written so
bool countsLines(const ListLines& list, int across);  // 1, 2, 3 … in front of the rows

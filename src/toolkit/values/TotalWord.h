#pragma once

#include <QStringList>

#include <functional>

// "Total", "Grand total:" and so on, in all languages, as sheets name the row of their sums.
bool namesTotal(const QString& text);
bool beginsWithTotal(const QString& text);  // or says of what: "Grand total of May"

// True also for a longer text about a total, "Turnover of the day" or "carried forward". If the figures add up, too, it
// names a sum.
bool mentionsTotal(const QString& text);

// A line of sums has amounts and its name alone: what has a code, a name or a note of its own is none.
enum class CellHolds { Nothing, Text, Amount };
bool isLineOfSums(const QStringList& cells, const std::function<CellHolds(qsizetype place)>& holds);

// What the commands share that go through a list row by row: which rows, their columns by the items of a parameter,
// and the walk itself.
#pragma once

#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/Ticks.h"
#include "forms/list/ListRows.h"
#include "toolkit/values/SameWords.h"

inline const QString zeroText = QStringLiteral("0");

enum class RowsOf { Memory, Grid, EitherInUse };

inline GridTable& rowsOf(const ListCall& call, RowsOf which) {
    if (which == RowsOf::EitherInUse) return call.active();
    return which == RowsOf::Grid ? call.grid() : call.memory();
}

// The grid shows the changes once, at the end; the blank row of an empty one stays blank.
template <class Visit>
void forRows(GridTable& rows, Visit visit) {
    const int last = dataRowCount(rows);
    const BulkWrite writing(rows);
    for (int row = 1; row <= last; ++row) visit(row);
}

inline std::vector<int> tickedOrCurrentRows(const GridTable& grid) {
    const std::vector<int> ticked = tickedRows(grid);
    return ticked.empty() ? std::vector{grid.currentRow()} : ticked;
}

// const auto [target, source] = fieldsOf<2>(rows, commaItems(call.p1));
template <size_t count>
std::array<Column, count> fieldsOf(GridTable& rows, const Items& names) {
    return [&]<size_t... item>(std::index_sequence<item...>) {
        return std::array{Column::byField(rows, names[item])...};
    }(std::make_index_sequence<count>());
}

inline std::vector<Column> joinedFields(GridTable& rows, const QString& names) {  // "A-B-C"
    std::vector<Column> columns;
    for (const QString& name : itemsOf(names, u"-")) columns.push_back(Column::byField(rows, name));
    return columns;
}

inline qint64 wholeNumber(const Column& column, int row) {  // "12.5" is none: 0
    return CleanTextToInt64(column.text(row));
}

inline QString wholeText(Amount amount) {
    return amount.rounded(0).text();
}

inline bool says(const QString& text, QStringView word) {  // whichever Yeh and Kaf it was typed with
    return sameWords(text, word.toString());
}

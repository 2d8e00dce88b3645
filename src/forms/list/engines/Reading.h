// How the commands that total rows read their items and their cells.
#pragma once

#include "actions/engines/rows/RowRuns.h"
#include "actions/engines/rows/Sides.h"
#include "forms/list/engines/RowWalk.h"
#include "session/Texts.h"

inline const QString oneText = QStringLiteral("1");

inline Items paddedItems(const QString& text, qsizetype count) {  // missing items become empty ones
    QStringList items = commaItems(text).all();
    items.resize(std::max(count, items.size()));
    return Items(items);
}

inline std::vector<Column> listedFields(GridTable& rows, const QString& names) {  // "A;B;C"
    std::vector<Column> columns;
    for (const QString& name : itemsOf(names, u";")) columns.push_back(Column::byField(rows, name));
    return columns;
}

inline void copyCells(const std::vector<Column>& columns, int from, int to) {
    for (const Column& column : columns) column.set(to, column.text(from));
}

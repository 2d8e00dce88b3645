// A row of a stock list, whose figures stand in columns of fixed names.
#pragma once

#include "actions/Command.h"
#include "actions/engines/rows/Sides.h"
#include "actions/engines/stock/StockWalk.h"
#include "forms/list/ListRows.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

// The table is held by reference, so a row must not outlive its table. Fields are found by name at
// each call, which lets the same code serve lists whose columns stand in another order.
struct StockRow {
    GridTable& table;
    int number;

    QString text(QStringView field) const { return Column::byField(table, field).text(number); }
    Amount amount(QStringView field) const { return Column::byField(table, field).amount(number); }
    void set(QStringView field, const QString& text) const { Column::byField(table, field).set(number, text); }
    void set(QStringView field, Amount value) const { set(field, roundedText(value)); }
    QString item() const { return text(u"MaterialCode"); }
    int kind() const { return text(u"AType").toInt(); }
};

// The rows are counted once, before the walk, so rows that the work appends are not visited.
// Numbers start at 1.
inline void forEachStockRow(GridTable& table, const std::function<void(const StockRow&)>& work) {
    const BulkWrite writing(table);
    const int count = dataRowCount(table);
    services().waiting->startRows(count);
    for (int row = 1; row <= count; ++row) {
        services().waiting->stepRows(row);
        work({table, row});
    }
}

// The walk goes upwards so that the topmost row is stored last and wins: an item in rows 2 and 5
// is found at 2.
inline QHash<QString, int> firstRowOfItems(GridTable& table) {
    QHash<QString, int> rows;
    const Column code = Column::byField(table, u"MaterialCode");
    for (int row = dataRowCount(table); row >= 1; --row) rows[code.text(row)] = row;
    return rows;
}

// Begins with And, so it must follow a condition that already stands in the statement. Without a
// store it adds nothing.
inline QString andFilteredStore(const FilterAnswer& filter) {
    const QString store = filter.FilterStoreCode.trimmed();
    return store.isEmpty() ? QString() : sql(u" And AnbarColCode=%s", store);
}

// An empty date of the filter becomes `other`, and stays so.
inline QString filterDateOr(QString& date, const QString& other = DateToCalendarText(QDate::currentDate())) {
    if (date.trimmed().isEmpty()) date = other;
    return date.trimmed();
}

// What the commands share that fetch figures for the rows of a list.
#pragma once

#include "actions/engines/loading/RowLookUp.h"
#include "actions/engines/stock/StockWalk.h"
#include "catalog/ActiveYear.h"
#include "forms/list/engines/Reading.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"

inline QString todayText() {
    return DateToCalendarText(QDate::currentDate());
}

inline QDate dayOf(const QString& text) {
    QDate day;
    TryShamsiTextToDate(text, day);
    return day;
}

inline QString daysSince(const QString& date) {
    return QString::number(dayOf(date).daysTo(QDate::currentDate()));
}

inline int appendMemoryRow(const ListCall& call) {  // with the defaults of the grid's columns
    return NewRows(call.memory(), call.grid()).before(call.memory().rowCount());
}

inline void growTo(GridTable& grid, int lastRow) {
    if (grid.rowCount() <= lastRow) grid.setRowCount(lastRow + 1);
}

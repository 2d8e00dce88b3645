// A sum or figure of a column as the screen shows it: money with its cents.
#pragma once

#include "toolkit/table/ZyColumn.h"
#include "toolkit/values/Texts.h"

inline QString shownFigure(const TZyColumn& column, const QString& figure) {
    return column.ColumnType == EtCurency ? moneyOnScreen(figure) : figure;
}

// The average due date: the one day on which paying the whole sum is worth as much as paying each amount on its own.
#pragma once

#include "toolkit/values/Amount.h"

#include <QDate>
#include <QList>

#include <vector>

class GridTable;

struct DueAmount {
    QDate date;
    Amount amount;  // not 0
};

// The earliest amount weighs with one day. Invalid without amounts.
QDate averageDueDate(const QList<DueAmount>& amounts);

// Works it out for the marked rows of a grid, debit and credit apart. `fields`: the date field, or
// "date-tick-debit-credit".
void showDueDates(GridTable& grid, const QString& fields);
// The same for these rows, each with one amount. It is worked out at once, and again for other days to settle. `whose`:
// the cheques are all one's, "Drawer" and his name.
void showDueDate(GridTable& grid, const QString& dateField, const QString& amountField, const std::vector<int>& rows,
                 const std::pair<QString, QString>& whose = {});

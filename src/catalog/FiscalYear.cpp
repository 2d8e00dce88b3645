/*
 * Works out first and last days, as date texts, for the fiscal year and its months. The stored
 * year decides where it can be read, and the number of the active year fills in for what is
 * missing.
 */
#include "catalog/FiscalYear.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

DayRange daysOfMonth(int year, int month) {
    return {dateText({year, month, 1}), dateText({year, month, daysInMonth(calendarOf(year), year, month)})};
}

}  // namespace

DayRange storedYear() {
    if (!DmHesab().isOpen()) return {};
    const TZyQuery days =
        companyRecords(sql("Select AzTarikh,TaTarikh From [Year] Where YearNum=%n", session().ActiveYear));
    return {days.text(0).trimmed(), days.text(1).trimmed()};
}

DayRange monthRange(int month) {
    if (month < 0) return {session().WorkingDate, session().WorkingDate};
    return monthRange(month, storedYear());
}

DayRange monthRange(int month, const DayRange& days) {
    const auto first = readDateText(days.from), last = readDateText(days.to);
    const int year = session().ActiveYear.left(4).toInt();
    // Each end falls back by itself: a year with only its first day set ends with month 12 of the
    // active year.
    if (month == 0) return {first ? days.from : daysOfMonth(year, 1).from, last ? days.to : daysOfMonth(year, 12).to};
    if (!first) return daysOfMonth(year, month);
    // In a year that begins in month 7 of 1402, month 8 is in 1402 and month 3 in 1403.
    return daysOfMonth(first->year + (month < first->month ? 1 : 0), month);
}

DayRange monthBefore(int months) {
    const CalendarDay today = readDateText(session().WorkingDate).value_or(shamsiDay(QDate::currentDate()));
    // Months counted from zero make borrowing from the year plain division: month 2 of 1403 less 3
    // is 16834, which gives year 1402 and, from the remainder 10, month 11.
    const int count = today.year * 12 + today.month - 1 - months;
    return daysOfMonth(count / 12, count % 12 + 1);
}

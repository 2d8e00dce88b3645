// Solar Hijri dates as texts "yyyy/mm/dd". One calendar core (33-year cycle of leap years) serves them all; only
// DateToCalendarText ends its leap years with 1453, as the tables of dates in the books do.
#pragma once

#include <QDateTime>
#include <QString>

#include <optional>

struct CalendarDay {
    int year = 0, month = 0, day = 0;
    bool operator==(const CalendarDay&) const = default;
};

enum class Calendar { SolarHijri, Gregorian };

Calendar calendarOf(int year);  // of books, whatever calendar their dates are in

// The core. Invalid dates answer an invalid QDate, months outside 1 to 12 a length of 0.
bool isLeapYear(Calendar calendar, int year);
int daysInMonth(Calendar calendar, int year, int month);
bool isValidDay(Calendar calendar, const CalendarDay& day);
QDate EncodeShamsiDate(int year, int month, int day);
CalendarDay shamsiDay(QDate date);
QString dateText(const CalendarDay& day);                   // "1402/01/05"
std::optional<CalendarDay> readDateText(QStringView text);  // ten characters with numbers in place

// Texts
QString DateToCalendarText(QDate date);  // Gregorian while session().GregorianDateMode is on
inline QString DateToCalendarText(const QDateTime& moment) {
    return DateToCalendarText(moment.date());
}
bool TryShamsiTextToDate(QStringView text, QDate& date);  // "" is 1392/05/16; letters throw ConversionError
QDate ShamsiTextToDate(QStringView text);                 // invalid: QDate(); "" and letters throw
bool IsValidDateText(QStringView text);                   // a text that starts with "2" is checked by its shape only
bool HasDateTextShape(QStringView text);
QString NormalizeMaskedDateText(const QString& text);  // what a date cell shows for a stored text
QString dateFromDatabase(QStringView text);            // "020315" as "02/03/15", ten characters as they are, else ""
QString ShamsiTextToMiladiText(const QString& text);   // invalid dates come back unchanged
QString MiladiTextToShamsiText(const QString& text);
QString dayAfter(const QString& day, int days);            // "": `day` is none
QString AddDaysToDateText(const QString& date, int days);  // instalments: twelve months of 30 days
QString NormalizeTimeText(const QString& text);            // "25:70" is "23:59", "07:3" is "00:00"

inline const QString emptySolarDate = QStringLiteral("13  /  /  ");
inline const QString emptyGregorianDate = QStringLiteral("20  /  /  ");
inline const QString EmptyTime = QStringLiteral("00:00");

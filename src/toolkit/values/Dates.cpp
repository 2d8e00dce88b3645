#include "toolkit/values/Dates.h"

#include "toolkit/values/ConversionError.h"
#include "toolkit/values/Texts.h"

#include "session/Session.h"

#include <algorithm>
#include <array>

namespace {

constexpr int CycleYears = 33, CycleLeapYears = 8;
constexpr std::array<int, CycleLeapYears> LeapRemainders = {1, 5, 9, 13, 17, 22, 26, 30};
constexpr int DayZero = 466700;         // days of the Solar Hijri count at 1899-12-30
constexpr qint64 JulianZero = 2415019;  // the same day in QDate's count
constexpr int LongMonths = 6 * 31;

// Leap years that count: DateToCalendarText knows those from 1197 to 1453 only.
struct LeapRange {
    int first, last;
};
constexpr LeapRange AllYears{1, 99999}, ListedYears{1197, 1453};

constexpr int leapYearsUpTo(int year) {
    int count = CycleLeapYears * (year / CycleYears);
    for (const int remainder : LeapRemainders) count += year % CycleYears >= remainder;
    return count;
}

constexpr int daysBeforeYear(int year, LeapRange leap) {
    return 365 * (year - 1) + leapYearsUpTo(std::clamp(year - 1, leap.first - 1, leap.last));
}

constexpr int daysBeforeMonth(int month) {
    return month <= 7 ? 31 * (month - 1) : LongMonths + 30 * (month - 7);
}

CalendarDay dayOfCount(int days, LeapRange leap) {
    int year = std::max(1, int(qint64(days) * CycleYears / (365 * CycleYears + CycleLeapYears)));
    while (daysBeforeYear(year + 1, leap) < days) ++year;
    while (year > 1 && daysBeforeYear(year, leap) >= days) --year;
    const int inYear = days - daysBeforeYear(year, leap) - 1;
    const int month = inYear < LongMonths ? inYear / 31 + 1 : (inYear - LongMonths) / 30 + 7;
    return {year, month, inYear - daysBeforeMonth(month) + 1};
}

// nothing but digits, at least one
std::optional<int> digits(QStringView text) {
    if (text.isEmpty() || !std::all_of(text.begin(), text.end(), isLatinDigit)) return std::nullopt;
    return text.toInt();
}

int part(QStringView text, int from, int length) {
    const QStringView piece = from < text.size() ? text.mid(from, length) : QStringView();
    if (const auto number = digits(piece)) return *number;
    throw ConversionError(QStringLiteral("«%1» is no date").arg(text));
}

CalendarDay readParts(QStringView text) {
    if (text.size() == 10) return {part(text, 0, 4), part(text, 5, 2), part(text, 8, 2)};
    return {part(text, 0, 2), part(text, 3, 2), part(text, 6, 2)};
}

QDate bookDate(const CalendarDay& day) {
    return day.year >= 1300 && day.year <= 1500 ? EncodeShamsiDate(day.year, day.month, day.day) : QDate();
}

CalendarDay gregorianDay(QDate date) {
    return {date.year(), date.month(), date.day()};
}

}  // namespace

Calendar calendarOf(int year) {
    constexpr int lastSolarYear = 1900;
    return year > lastSolarYear ? Calendar::Gregorian : Calendar::SolarHijri;
}

bool isLeapYear(Calendar calendar, int year) {
    if (calendar == Calendar::Gregorian) return QDate::isLeapYear(year);
    return std::find(LeapRemainders.begin(), LeapRemainders.end(), year % CycleYears) != LeapRemainders.end();
}

int daysInMonth(Calendar calendar, int year, int month) {
    if (month < 1 || month > 12) return 0;
    if (calendar == Calendar::Gregorian) return QDate(year, month, 1).daysInMonth();
    if (month <= 6) return 31;
    return month < 12 || isLeapYear(calendar, year) ? 30 : 29;
}

bool isValidDay(Calendar calendar, const CalendarDay& day) {
    return day.year >= 1 && day.year <= 9999 && day.day >= 1 && day.day <= daysInMonth(calendar, day.year, day.month);
}

QDate EncodeShamsiDate(int year, int month, int day) {
    if (!isValidDay(Calendar::SolarHijri, {year, month, day})) return QDate();
    return QDate::fromJulianDay(daysBeforeYear(year, AllYears) + daysBeforeMonth(month) + day - DayZero + JulianZero);
}

CalendarDay shamsiDay(QDate date) {
    return dayOfCount(int(date.toJulianDay() - JulianZero + DayZero), AllYears);
}

QString dateText(const CalendarDay& day) {
    const auto two = [](int number) { return QString::number(number).rightJustified(2, u'0'); };
    return QString::number(day.year) + u'/' + two(day.month) + u'/' + two(day.day);
}

std::optional<CalendarDay> readDateText(QStringView text) {
    if (text.size() != 10) return std::nullopt;
    const auto year = digits(text.left(4)), month = digits(text.mid(5, 2)), day = digits(text.mid(8, 2));
    if (!year || !month || !day) return std::nullopt;
    return CalendarDay{*year, *month, *day};
}

QString DateToCalendarText(QDate date) {
    if (!date.isValid()) return {};
    if (session().GregorianDateMode) return dateText(gregorianDay(date));
    return dateText(dayOfCount(int(date.toJulianDay() - JulianZero + DayZero), ListedYears));
}

bool TryShamsiTextToDate(QStringView text, QDate& date) {
    const QDate read = text.isEmpty() ? EncodeShamsiDate(1392, 5, 16) : bookDate(readParts(text));
    if (!read.isValid()) return false;
    date = read;
    return true;
}

QDate ShamsiTextToDate(QStringView text) {
    return bookDate(readParts(text));
}

bool HasDateTextShape(QStringView text) {
    if (text.size() != 10 || text[4] != u'/' || text[7] != u'/') return false;
    for (const int place : {2, 3, 5, 6, 8, 9})
        if (!isLatinDigit(text[place])) return false;
    return text.mid(8) != u"00";
}

bool IsValidDateText(QStringView text) {
    if (!HasDateTextShape(text)) return false;
    const int month = text.mid(5, 2).toInt(), day = text.mid(8, 2).toInt();
    if (month < 1 || month > 12 || day > 31) return false;
    if (text >= u"17") return true;          // a year of the Gregorian calendar
    const auto year = digits(text.left(4));  // the century may still be blank
    return day <= daysInMonth(Calendar::SolarHijri, year ? *year : 1300 + text.mid(2, 2).toInt(), month);
}

QString NormalizeMaskedDateText(const QString& text) {
    if (text.size() == 10) return text;
    if (text.size() != 6) return emptySolarDate;
    return text.mid(4, 2) + "\\" + text.mid(2, 2) + "\\13" + text.left(2);
}

QString dateFromDatabase(QStringView text) {
    if (text.size() == 10) return text.toString();
    if (text.size() != 6) return QString();
    return QStringLiteral("%1/%2/%3").arg(text.left(2), text.mid(2, 2), text.mid(4, 2));
}

QString ShamsiTextToMiladiText(const QString& text) {
    if (text.size() != 10) return text;
    const CalendarDay day = readParts(text);
    const QDate date = EncodeShamsiDate(day.year, day.month, day.day);
    return dateText(date.isValid() ? gregorianDay(date) : day);
}

QString MiladiTextToShamsiText(const QString& text) {
    if (text.size() != 10) return text;
    const CalendarDay day = readParts(text);
    return dateText(isValidDay(Calendar::Gregorian, day) ? shamsiDay(QDate(day.year, day.month, day.day)) : day);
}

QString dayAfter(const QString& day, int days) {
    const QDate date = HasDateTextShape(day) ? ShamsiTextToDate(day) : QDate();
    return date.isValid() ? dateText(shamsiDay(date.addDays(days))) : QString();
}

QString AddDaysToDateText(const QString& date, int days) {
    const QStringList parts = SplitText(date, u"/");
    const auto number = [&](int index) {
        const auto value = index < parts.size() ? digits(parts[index]) : std::nullopt;
        if (!value) throw ConversionError(QStringLiteral("«%1» is no date").arg(date));
        return *value;
    };
    const int total = (number(0) * 12 + number(1) - 1) * 30 + number(2) - 1 + days;
    return dateText({total / 360, total / 30 % 12 + 1, total % 30 + 1});
}

QString NormalizeTimeText(const QString& text) {
    const auto hours = digits(QStringView(text).left(2));
    if (!hours || text.size() < 2) return text;
    const QString time = text.trimmed();
    const auto minutes = digits(QStringView(time).mid(std::min<qsizetype>(3, time.size())));
    if (time.size() != 5 || !minutes) return EmptyTime;
    const QString shownHours = *hours > 23 ? QStringLiteral("23") : time.left(2);
    return shownHours + u':' + (*minutes >= 60 ? QStringLiteral("59") : time.right(2));
}

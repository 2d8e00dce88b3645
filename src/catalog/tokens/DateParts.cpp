/*
 * Works on dates as year/month/day texts. A shift goes through QDate and is written back in the
 * calendar it came from.
 */
#include "catalog/tokens/DateParts.h"

#include "session/Session.h"
#include "toolkit/values/Dates.h"

#include <QTime>

QString MakeDateText(const QString& year, const QString& month, const QString& day) {
    // Short parts get zeros in front, long ones keep their last characters: "3" becomes "03",
    // "123" becomes "23".
    const auto padded = [](const QString& text, int width) { return text.rightJustified(width, u'0').right(width); };
    return padded(year, 4) + u'/' + padded(month, 2) + u'/' + padded(day, 2);
}

// The books may be in another calendar than the one in which the program writes today's date.
QString datePlus(const QString& date, int days) {
    const auto parts = readDateText(date);
    if (!parts) return {};
    // The first digit decides the calendar: "2024/05/01" is Gregorian, "1402/02/11" Shamsi.
    const bool isGregorian = date.startsWith(u'2');
    const QDate day = isGregorian ? QDate(parts->year, parts->month, parts->day)
                                  : EncodeShamsiDate(parts->year, parts->month, parts->day);
    if (!day.isValid()) return {};
    const QDate reached = day.addDays(days);
    return dateText(isGregorian ? CalendarDay{reached.year(), reached.month(), reached.day()} : shamsiDay(reached));
}

QString dayBefore(const QString& date) {
    // An empty answer means that the text could not be read as a real day.
    const QString before = datePlus(date, -1);
    return before.isEmpty() ? date : before;
}

QString timeText() {
    return QTime::currentTime().toString(QStringLiteral("HH:mm:ss"));
}

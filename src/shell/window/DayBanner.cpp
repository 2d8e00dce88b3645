/*
 * Puts a day into words: weekday, day, month and year. Language 2 gets the Gregorian date with
 * English month names, every other one the solar date from shamsiDay.
 */
#include "shell/window/DayBanner.h"

#include "catalog/tokens/CalendarWords.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"

#include <QLocale>

namespace {

constexpr Phrase weekdays[] = {
    // Monday first, as QDate counts
    {u"دوشنبه", u"Monday", u"الاثنين"},       {u"سه‌شنبه", u"Tuesday", u"الثلاثاء"},
    {u"چهارشنبه", u"Wednesday", u"الأربعاء"}, {u"پنجشنبه", u"Thursday", u"الخميس"},
    {u"جمعه", u"Friday", u"الجمعة"},          {u"شنبه", u"Saturday", u"السبت"},
    {u"یکشنبه", u"Sunday", u"الأحد"},
};

}  // namespace

QString weekdayName(QDate day) {
    // dayOfWeek counts from 1, so Thursday, 4, is entry 3. The date has to be valid: an invalid
    // one gives 0, for which there is no entry.
    return weekdays[day.dayOfWeek() - 1];
}

QString dayBanner(QDate day) {
    const QString words = QStringLiteral("%1 %2 %3 %4");
    if (session().CurrentLanguageId == 2) {
        return words.arg(weekdayName(day)).arg(day.day()).arg(QLocale::c().monthName(day.month())).arg(day.year());
    }
    const CalendarDay solar = shamsiDay(day);
    return words.arg(weekdayName(day)).arg(solar.day).arg(monthName(solar.month)).arg(solar.year);
}

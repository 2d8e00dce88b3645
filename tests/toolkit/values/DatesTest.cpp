/*
 * Holds the conversions between Solar Hijri texts and QDate against a day-by-day count, then fixes
 * single known days, refusals and the output forms of small date and time helpers. The session's
 * calendar mode is shared state: DateToCalendarText writes Solar Hijri texts only while
 * GregorianDateMode is off, so the one test that turns it on turns it off again.
 */
#include "toolkit/values/Dates.h"

#include "session/Session.h"
#include "support/QtPrinters.h"
#include "toolkit/values/ConversionError.h"

#include <gtest/gtest.h>

namespace {

TEST(Dates, EveryDayFrom1300To1457HasOneText) {
    const QDate first = EncodeShamsiDate(1300, 1, 1), last = EncodeShamsiDate(1457, 12, 29);
    ASSERT_EQ(first, QDate(1921, 3, 21));
    int year = 1300, month = 1, day = 1;
    // ASSERT ends the walk at the first wrong day; otherwise one slip would be reported again for
    // tens of thousands of days after it.
    for (QDate date = first; date <= last; date = date.addDays(1)) {
        const QString text = dateText({year, month, day});
        ASSERT_EQ(DateToCalendarText(date), text);
        ASSERT_EQ(EncodeShamsiDate(year, month, day), date) << text.toStdString();
        ASSERT_EQ(MiladiTextToShamsiText(date.toString("yyyy/MM/dd")), text);
        ASSERT_EQ(ShamsiTextToMiladiText(text), date.toString("yyyy/MM/dd"));
        ASSERT_TRUE(IsValidDateText(text)) << text.toStdString();
        // Taken before day changes, because the month below may advance only if this day was its
        // last.
        const bool monthEnds = day == daysInMonth(Calendar::SolarHijri, year, month);
        day = monthEnds ? 1 : day + 1;
        if (monthEnds && ++month > 12) month = 1, ++year;
    }
    // The walk ends on 1457/12/29. That Esfand has 30 days, so the count stands at day 30 of the
    // same year; a length of 29 would have rolled it over to 1458.
    EXPECT_EQ(year, 1457);
}

TEST(Dates, KnownDays) {
    const std::pair<QDate, const char*> cases[] = {{{1979, 12, 31}, "1358/10/10"}, {{1980, 1, 1}, "1358/10/11"},
                                                   {{2024, 3, 20}, "1403/01/01"},  {{2025, 3, 20}, "1403/12/30"},
                                                   {{2025, 3, 21}, "1404/01/01"},  {{2026, 3, 21}, "1405/01/01"},
                                                   {{2029, 3, 20}, "1408/01/01"},  {{2079, 3, 20}, "1458/01/01"}};
    for (const auto& [date, text] : cases) EXPECT_EQ(DateToCalendarText(date), text);
    session().GregorianDateMode = true;
    EXPECT_EQ(DateToCalendarText(QDate(2024, 3, 20)), "2024/03/20");
    session().GregorianDateMode = false;
}

TEST(Dates, TextsAreReadOrRefused) {
    // A preset day shows that refused texts leave the out parameter untouched.
    QDate date(2000, 1, 1);
    for (const char* invalid : {"1404/12/30", "1299/01/01", "1501/01/01", "1402/13/01", "1402/07/31", "02/01/05"})
        EXPECT_FALSE(TryShamsiTextToDate(QString(invalid), date)) << invalid;
    EXPECT_EQ(date, QDate(2000, 1, 1));
    EXPECT_TRUE(TryShamsiTextToDate(u"", date));
    EXPECT_EQ(date, QDate(2013, 8, 7));
    // A missing zero or a letter among the digits throws, while the impossible dates above just
    // return false.
    for (const char* noDate : {"1402/1/5", "14o2/01/05"})
        EXPECT_THROW(TryShamsiTextToDate(QString(noDate), date), ConversionError) << noDate;
    // Stricter than TryShamsiTextToDate, which accepts the empty text.
    EXPECT_THROW(ShamsiTextToDate(u""), ConversionError);
    EXPECT_FALSE(ShamsiTextToDate(u"1404/12/30").isValid());
    EXPECT_EQ(ShamsiTextToDate(u"1402/02/31"), QDate(2023, 5, 21));
}

TEST(Dates, TypedTextsAreChecked) {
    for (const char* valid : {"1399/12/30", "1403/12/30", "1408/12/30", "2024/02/31"})
        EXPECT_TRUE(IsValidDateText(QString(valid))) << valid;
    for (const char* invalid :
         {"1404/12/30", "1407/12/30", "1402/07/31", "1402/13/01", "1402/00/10", "1402/01/00", "13  /01/05", ""})
        EXPECT_FALSE(IsValidDateText(QString(invalid))) << invalid;
}

TEST(Dates, OtherForms) {
    EXPECT_EQ(NormalizeMaskedDateText("020315"), "15\\03\\1302");
    EXPECT_EQ(NormalizeMaskedDateText(""), "13  /  /  ");
    EXPECT_EQ(dateFromDatabase(u"021205"), "02/12/05");
    EXPECT_EQ(dateFromDatabase(u"02120511"), "");
    // Instalments count every month as 30 days: 25 + 10 = 35 gives the 5th of the next month,
    // though the calendar, with 29 days in Esfand 1402, would give the 6th.
    const std::tuple<const char*, int, const char*> instalments[] = {{"1402/12/25", 10, "1403/01/05"},
                                                                     {"1402/11/20", 10, "1402/11/30"},
                                                                     {"1402/11/25", 6, "1402/12/01"},
                                                                     {"1402/12/30", 360, "1403/12/30"}};
    for (const auto& [date, days, result] : instalments) EXPECT_EQ(AddDaysToDateText(date, days), result);
    // Pairs of input and expected text. Too large an hour or minute is cut to 23:59, while a text
    // without two digits of minutes falls to 00:00.
    const QStringList times = {"25:70", "23:59", "07:3", "00:00", "ab:cd", "ab:cd", "08:15", "08:15"};
    for (int i = 0; i < times.size(); i += 2) EXPECT_EQ(NormalizeTimeText(times[i]), times[i + 1]);
}

}  // namespace

/*
 * Turns month and day numbers into words through tables that count from 1. Months take the
 * session's own wording first, while days have only the table.
 */
#include "catalog/tokens/CalendarWords.h"

#include "session/Session.h"

namespace {

constexpr const char16_t* months[] = {u"فروردين", u"ارديبهشت", u"خرداد", u"تير", u"مرداد", u"شهريور",
                                      u"مهر",     u"آبان",     u"آذر",   u"دي",  u"بهمن",  u"اسفند"};

constexpr const char16_t* ordinals[] = {
    u"يکم",        u"دوم",        u"سوم",          u"چهارم",       u"پنجم",       u"ششم",         u"هفتم",
    u"هشتم",       u"نهم",        u"دهم",          u"يازدهم",      u"دوازدهم",    u"سيزدهم",      u"چهاردهم",
    u"پانزدهم",    u"شانزدهم",    u"هفدهم",        u"هجدهم",       u"نوزدهم",     u"بيست ام",     u"بيست و يکم",
    u"بيست و دوم", u"بيست و سوم", u"بيست و چهارم", u"بيست و پنجم", u"بيست و ششم", u"بيست و هفتم", u"بيست و هشتم",
    u"بيست و نهم", u"سي ام",      u"سي و يکم"};

// The size comes from the array itself, so the range check follows the table: 31 reaches the last
// ordinal, 0 and 32 give "".
template <size_t size>
QString entry(const char16_t* const (&table)[size], int number) {
    return number >= 1 && number <= int(size) ? QString::fromUtf16(table[number - 1]) : QString();
}

}  // namespace

QString monthName(int month) {
    // Must come before the session's list is indexed, since month 0 would wrap to a huge size_t.
    if (month < 1 || month > 12) return {};
    const QString& translated = session().MonthNames[size_t(month - 1)];
    return translated.isEmpty() ? entry(months, month) : translated;
}

QString dayOrdinal(int day) {
    return entry(ordinals, day);
}

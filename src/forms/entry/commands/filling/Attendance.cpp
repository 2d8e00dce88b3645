// An attendance sheet, one row a person and day with up to three pairs of clock times, goes into the payroll tables:
// first and last time into the day's columns of OtherFree, the gaps between the pairs into PayRollTime.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/saving/WriteRows.h"
#include "catalog/tokens/CalendarWords.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/engines/Splits.h"
#include "posting/BookChanges.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/WrittenNumber.h"

#include <map>
#include <set>

namespace {

constexpr Phrase noDate{u"تاریخ معتبر نیست؛ چیزی ذخیره نشد.", u"The date is not valid; nothing was saved.",
                        u"التاريخ غير صالح؛ لم يحفظ شيء."},
    noTime{u"«%1» ساعت نیست؛ چیزی ذخیره نشد.", u"\"%1\" is no time of day; nothing was saved.",
           u"«%1» ليس وقتا؛ لم يحفظ شيء."},
    noWord{u"«%1» نه ساعت است و نه مرخصی، غیبت یا تعطیل؛ چیزی ذخیره نشد.",
           u"\"%1\" is neither a time of day nor \"leave\", \"absent\" or \"closed\"; nothing was saved.",
           u"«%1» ليس وقتا ولا إجازة أو غياب أو عطلة؛ لم يحفظ شيء."},
    dayTwice{u"این روز برای «%1» دو بار آمده است؛ چیزی ذخیره نشد.",
             u"This day stands twice for \"%1\"; nothing was saved.", u"هذا اليوم مكرر لـ «%1»؛ لم يحفظ شيء."},
    otherMonth{u"«%1» در ماه %2 سال مالی %3 نیست؛ چیزی ذخیره نشد.",
               u"\"%1\" is no day of month %2 of the fiscal year %3; nothing was saved.",
               u"«%1» ليس يوما من الشهر %2 من السنة المالية %3؛ لم يحفظ شيء."},
    noMonthRecord{u"این اشخاص در ماه مورد نظر رکورد ندارند و ساعت ورود و خروج آنها ذخیره نشد: %1",
                  u"These persons have no record for the month, so their times of coming and going weren't saved: %1",
                  u"ليس لهؤلاء الأشخاص سجل في هذا الشهر فلم تحفظ أوقات دخولهم وخروجهم: %1"};

struct MonthAndDay {  // of "1402/07/05" or "02/07/05"
    explicit MonthAndDay(const QString& date)
        : month(date.section(u'/', 1, 1).toInt()), day(date.section(u'/', 2).toInt()) {}
    bool isValid() const { return month >= 1 && month <= 12 && day >= 1 && day <= 31; }
    int month, day;
};

// Payroll counts the Persian words, in whatever language they are typed.
constexpr Phrase wordsOfDay[] = {
    {u"مرخصی", u"leave", u"إجازة"}, {u"غیبت", u"absent", u"غياب"},  {u"غیبت", u"absence", u"غایب"},
    {u"تعطیل", u"closed", u"عطلة"}, {u"خاتمه", u"خاتمه", u"خاتمه"}, {u"ترک کار", u"ترک کار", u"ترک کار"},
};

// "إجازة", "اجازة" and "اجازه" are one word: most leave hamza and dots out, and keyboards differ in Yeh and Kaf.
QString withoutMarks(const QString& word) {
    static constexpr std::pair<char16_t, char16_t> plain[] = {{u'أ', u'ا'}, {u'إ', u'ا'}, {u'آ', u'ا'}, {u'ة', u'ه'},
                                                              {u'ئ', u'ي'}, {u'ی', u'ي'}, {u'ى', u'ي'}, {u'ك', u'ک'}};
    QString letters = word.toLower();
    letters.removeIf([](QChar letter) { return !letter.isLetterOrNumber(); });
    for (QChar& letter : letters)
        for (const auto& [marked, bare] : plain)
            if (letter == marked) letter = bare;
    return letters;
}

bool isWordOfDay(const QString& time) {
    return std::ranges::any_of(wordsOfDay, [&](const Phrase& word) { return time == word.persian; });
}

QString storedTime(const QString& typed) {
    const QString text = typed.trimmed(), letters = withoutMarks(text);
    for (const Phrase& word : wordsOfDay)
        for (const char16_t* spelling : {word.persian, word.english, word.arabic})
            if (letters == withoutMarks(QString::fromUtf16(spelling))) return QString::fromUtf16(word.persian);
    return text;
}

bool isMidnight(const QString& time) {
    return time == u"00:00" || time == u"0:00";
}

struct WorkDay {
    int row;
    QString person, date, gapDate;
    QStringList times;  // in, out, in, out …: the pairs up to the last one that has its second time
};

std::vector<WorkDay> daysOf(const Call& call) {
    GridTable& grid = call.grid();
    const Items names = itemsOf(call.p3, u"-");
    const Column persons = Column::byName(grid, call.p1), dates = Column::byName(grid, call.p2),
                 sheetDates = Column::byName(grid, u"Date");
    std::vector<WorkDay> days;
    for (const int row : grid.dataRows()) {
        if (persons.text(row).isEmpty()) continue;
        QStringList times;
        for (int item = 0; item < 6; ++item) {
            const QString time = storedTime(grid.GetByName(names[item], row));
            times << (isWordOfDay(time) ? time : time.section(u':', 0, 1).left(5));  // without seconds
        }
        while (times.size() > 2 && times.last().isEmpty()) times.resize(times.size() - 2);
        if (isMidnight(times.last()) && times.first().contains(u':') && !isMidnight(times.first()))
            times.last() = "24:00";  // 00:00 is what a clock writes without a stamp
        days.push_back(
            {row, persons.text(row), dates.text(row), (sheetDates.exists() ? sheetDates : dates).text(row), times});
    }
    return days;
}

void clearGaps(TZyQuery& books, const std::vector<WorkDay>& days, int sheetMonth) {
    std::set<std::pair<QString, int>> months;
    for (const WorkDay& day : days)
        if (day.times.size() > 2) months.insert({{day.person, MonthAndDay(day.date).month}, {day.person, sheetMonth}});
    for (const auto& [person, month] : months)
        books.RunSQL(sql("Delete From PayRollTime Where ActiveYear=%n And OtherFreeCode=%s And ActiveMonth=%n",
                         session().ActiveYear, person, month));
}

// False: the person has no record for the day's month.
bool writeDay(TZyQuery& books, const WorkDay& day, int sheetMonth) {
    const QString& year = session().ActiveYear;
    for (qsizetype out = 1; out + 1 < day.times.size(); out += 2)
        books.RunSQL(
            sql("Insert Into PayRollTime (ActiveYear,ActiveMonth,AcTiveMonthName,OtherFreeCode,TDate,STime,"
                "ETime) Values (%n,%n,%u,%s,%s,%s,%s)",
                year, sheetMonth, monthName(sheetMonth), day.person, day.gapDate, day.times[out], day.times[out + 1]));
    const MonthAndDay when(day.date);
    const int updated = books.RunSQL(
        sql("Update OtherFree Set r%nt=%s,r%ni=%s,r%no=%s Where ActiveYear=%n And OtherFreeCode=%s And ActiveMonth=%n",
            when.day, day.date, when.day, day.times.first(), when.day, day.times.last(), year, day.person, when.month));
    return updated > 0;
}

// All gaps count for the month of the sheet's first day. The program's own working month stays as it is.
// Returns the persons for whose times there was no record.
QStringList writeDays(const EntryCall& call, const std::vector<WorkDay>& days) {
    const int sheetMonth = MonthAndDay(days.front().gapDate).month;
    TZyQuery books = call.books();
    const WaitBoxGuard waiting(call.grid().rowCount() - 1);
    sqlserver::Transaction transaction(*books.connection());
    clearGaps(books, days, sheetMonth);
    QStringList unknown;
    for (const WorkDay& day : days) {
        SetWaitDProgressText(day.row, savingRowsCaption);
        if (!writeDay(books, day, sheetMonth) && !unknown.contains(day.person)) unknown << day.person;
    }
    transaction.commit();
    return unknown;
}

// Words such as leave and absence stand in place of a time.
bool isNoTime(const QString& text) {
    if (text.isEmpty() || !text.front().isDigit()) return false;
    const int hour = text.section(u':', 0, 0).toInt(), minute = text.section(u':', 1).toInt();
    return text.section(u':', 1).size() != 2 || minute > 59 || hour * 60 + minute > 24 * 60;
}

bool isLetter(QChar character) {
    return character.isLetter();
}

// A word that nobody counts would cost a day's pay.
bool isStrangeWord(const QString& time) {
    return std::ranges::any_of(time, &isLetter) && !isWordOfDay(time);
}

// The later of two rows for a day would take the times of the other one away.
bool refusesTimes(const EntryCall& call, const std::vector<WorkDay>& days) {
    std::map<std::pair<QString, QString>, QStringList> seen;
    for (const WorkDay& day : days) {
        if (const auto wrong = std::ranges::find_if(day.times, isNoTime); wrong != day.times.end()) {
            refuse(call, {.text = noTime.text().arg(*wrong), .field = call.p2, .row = day.row});
            return true;
        }
        const auto& times = seen.try_emplace({day.person, day.date}, day.times).first->second;
        if (times == day.times) continue;
        refuse(call, {.text = dayTwice.text().arg(day.person), .field = call.p2, .row = day.row});
        return true;
    }
    return false;
}

void saveAttendance(EntryCall& call) {
    const std::vector<WorkDay> days = daysOf(call);
    for (const WorkDay& day : days)
        if (!MonthAndDay(day.date).isValid() || (&day == &days.front() && !MonthAndDay(day.gapDate).isValid()))
            return refuse(call, {.text = noDate, .field = call.p2, .row = day.row});
    if (refusesTimes(call, days)) return;
    if (days.empty() || !mayWrite(call, "OtherFree", Right::Edit) || !mayWrite(call, "PayRollTime", Right::Insert))
        return;
    const QStringList unknown = writeDays(call, days);
    ++bookChanges;  // the list of months counts the days
    if (!unknown.isEmpty()) ShowInfoBox(noMonthRecord.text().arg(unknown.join(", ")));
}

// A day of another month would take the place of that month's, and be gone from this one. Words may have a meaning for
// a customer's own form, so only those columns are read for them that the script names.
void refuseStrangeDays(EntryCall& call) {
    const Column dates = Column::byField(call.grid(), call.p1), persons = Column::byField(call.grid(), call.p2);
    const int month = session().ActiveMonth.toInt();
    for (const int row : call.grid().dataRows()) {
        if (persons.text(row).isEmpty()) continue;
        const QString date = writtenDate(dates.text(row)).value_or(dates.text(row));
        dates.set(row, date);
        if (!isInFiscalYear(date) || MonthAndDay(date).month != month) {
            const QString text = otherMonth.text().arg(date).arg(month).arg(session().ActiveYear);
            return refuse(call, {.text = text, .field = call.p1, .row = row});
        }
        for (const QString& field : dashItems(call.p3)) {
            const QString time = storedTime(Column::byField(call.grid(), field).text(row));
            if (isStrangeWord(time)) return refuse(call, {.text = noWord.text().arg(time), .field = field, .row = row});
        }
    }
}

}  // namespace

extern const Commands entryAttendanceCommands = {
    {"ControlMonth", In::PlainEntries, "date column; person column; time column[-time column…]",
     "Refuses dates outside of [ActiveMonth], and words in place of a time that nobody counts", refuseStrangeDays},
    {"SaveExcelToHg", In::PlainEntries, "person column; date column; in-out-in-out-in-out",
     "Stores an attendance sheet: the day's first and last time in OtherFree, the gaps in PayRollTime", saveAttendance},
};

// What clubs and co-operatives keep beside the books: the calendar of reserved days, and their members' shares. Voucher
// lines have the number of shares in F28 if the member gets them, and in F29 if he gives them back.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/DmHesab.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/upkeep/StoredWrites.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// Keeps the calendar table Reserve and works out members' shares from voucher lines. Reserving a
// day first adds the missing months of its year, since the mark itself is an update that needs an
// existing row; freeing a day skips that step. Both share commands count in one way, F28 less F29
// over the lines that a condition selects: one compares the count with the newest history record
// before it takes that record back, the other shows the count for the active year.
constexpr int monthsOfYear = 12, mostDays = 31;

// The columns and months of Reserve are named with two digits, so 7 gives "07" and 12 stays "12".
QString twoDigits(int number) {
    return QString::number(number).rightJustified(2, u'0');
}

CalendarDay reservedDay(const DocumentCall& call) {
    static constexpr Phrase noDay{u"«%1» روزی نیست که رزرو شود", u"\"%1\" is not a day that can be reserved",
                                  u"«%1» ليس يوما يمكن حجزه"};
    const std::optional<CalendarDay> day = readDateText(call.header(u"F25"));
    // The day becomes part of a column name in markDay(), so it must be 1 to 31 before any SQL is
    // built. The length of the month isn't checked: day 31 passes in each month, because every row
    // has all 31 columns.
    if (!day || day->month < 1 || day->month > monthsOfYear || day->day < 1 || day->day > mostDays)
        throw ScriptError(noDay.text().arg(call.header(u"F25")));
    return *day;
}

// Changes nothing if the month has no row. That is enough for freeing a day, as a missing row
// holds no mark.
void markDay(const CalendarDay& day, const char* mark) {
    // For day 7 of month 3 this sets rooz07 in the row whose month is "03".
    companyQuery().RunSQL(sql("Update Reserve Set rooz%c=%s Where [Year]=%s And [month]=%s", twoDigits(day.day), mark,
                              day.year, twoDigits(day.month)));
}

void completeCalendar(int year) {
    TZyQuery query = companyQuery();
    const QStringList months = query.ExecSQL(sql("Select [month] From Reserve Where [Year]=%s", year), "month");
    QString days;
    for (int day = 1; day <= mostDays; ++day) days += ",rooz" + twoDigits(day);
    // Only absent months are inserted, so marks in existing rows stay. The column list and the
    // repeated empty values must both have 31 entries.
    for (int month = 1; month <= monthsOfYear; ++month)
        if (!months.contains(twoDigits(month)))
            query.RunSQL(sql("Insert Into Reserve ([Year],[month]%c) Values (%s,%s%c)", days, year, twoDigits(month),
                             QStringLiteral(",''").repeated(mostDays)));
}

void reserveDay(DocumentCall& call) {
    if (!mayStore(call)) return;
    // Read before the transaction begins, so an unusable date throws before anything is written.
    const CalendarDay day = reservedDay(call);
    sqlserver::Transaction transaction(DmHesab().connection());
    completeCalendar(day.year);
    markDay(day, "/");
    transaction.commit();
}

void freeDay(DocumentCall& call) {
    if (mayStore(call)) markDay(reservedDay(call), "");
}

QString memberLines(const QString& account, const QString& member) {
    return sql("SubjectCode=%s And SubjectFreeCode=%s", account, member);
}

// Lines with 10 and 5 in F28 and one with 3 in F29 give 12. Empty fields count as 0, and so does a
// condition that finds no lines. The caller decides whether the condition is limited to a year.
Amount sharesIn(const QString& condition) {
    TZyQuery lines = companyQuery();
    Amount shares;
    for (lines.ExecSQL(sql("Select F28,F29 From Documents Where %c", condition)); !lines.atEnd(); lines.next())
        shares += amountOrZero(lines.text(u"F28")) - amountOrZero(lines.text(u"F29"));
    return shares;
}

// Takes back a member's last change of shares, if his voucher lines add up to his number of shares after that change,
// and that number isn't 0. Without an earlier change, his share fields become empty or 0.
void undoLastChange(Call& call) {
    if (!mayChange(call, Right::Delete)) return;
    const QString member = call.value(call.p1).trimmed();
    const QString newest = sql("Select Top 1 * From %c Where Code=%s Order By Id Desc", call.p3, member);
    TZyQuery change = companyQuery();
    sqlserver::Transaction transaction(*change.connection());
    change.ExecSQL(newest);
    const Amount recorded = amountOrZero(change.text(u"Saham"));
    // The voucher lines of all years count here, unlike in showShares(), because the recorded
    // number is a running total. Nothing has been written yet, so returning without a commit loses
    // nothing.
    if (recorded.isZero() || recorded != sharesIn(memberLines(call.value(call.p2).trimmed(), member))) return;
    change.RunSQL(sql("Delete From %c Where Id=%n", call.p3, change.text(u"Id")));
    // With the newest record deleted, the same query now finds the one before it. If the history
    // was 10 and then 15, and the lines add up to 15, the member's record goes back to 10.
    change.ExecSQL(newest);
    change.RunSQL(
        sql("Update SubjectFree Set PrintSaham=%n,TSaham=%n,PrintDate=%s,SahamNo=%n,SahamDate=%s,TDate=%s,"
            "SahamCount=%n Where SubjectFreeCode=%s",
            int(isTrue(change.text(u"PrintSaham"))), int(isTrue(change.text(u"TSaham"))), change.text(u"PrintDate"),
            change.text(u"SahamNo"), change.text(u"SahamDate"), change.text(u"TDate"), change.text(u"Saham"), member));
    transaction.commit();
}

void showShares(Call& call) {
    const Items names = itemsOf(call.p1, u",");
    // Item 1 of the list is skipped: 0 is the member, 2 the account and 3 the value to set.
    const Amount shares =
        sharesIn(inActiveYear(memberLines(call.value(names[2]).trimmed(), call.value(names[0]).trimmed())));
    call.setValue(names[3], FormatRoundNumber(WithDecimals, shares.toDouble()));
}

void showLastDate(Call& call) {
    // The parentheses keep an Or in the script's condition from reaching other members' documents.
    call.setValue(call.p2, companyQuery().ExecSQLScaler(
                               sql("Select Max(FactorDate) As Latest From Sahm Where SubjectFreeCode=%s And (%c)",
                                   call.value(call.p1).trimmed(), call.p3),
                               "Latest"));
}

}  // namespace

extern const Commands documentMemberCommands = {
    {"InsertReserve", In::Document, "", "Marks the day in the header's F25 as reserved", reserveDay},
    {"DelReserve", In::Document, "", "Frees the day in the header's F25", freeDay},
    {"ControlSaham", In::Documents, "value of the member; value of the account; history table",
     "Takes the member's last change of shares back, when the voucher lines show its count", undoLastChange},
    {"MohasebehSahamFactor", In::Document, "value of the member,(unused),value of the account,value to set",
     "The member's shares by this year's voucher lines", showShares},
    {"LastDateSaham", In::Document, "value of the member; value to set; condition on Sahm",
     "The date of the member's last share document", showLastDate},
    {"Loadtime", In::Document, "", "Nothing; stored scripts name it", [](Call&) {}},
};

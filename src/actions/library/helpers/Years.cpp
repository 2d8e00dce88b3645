// Functions on fiscal years and companies: making the next one, the active year's first and last day, its reading
// period and payroll months, and stepping to its neighbour in the same books.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/library/Supervisor.h"
#include "admin/years/CompanyWindows.h"
#include "admin/years/PeriodWindows.h"
#include "catalog/DmHesab.h"
#include "catalog/ListedName.h"
#include "catalog/OwnQueries.h"
#include "pickers/GetDate.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// Asks for fiscal years, months and periods and carries the answers into the session, the
// company's tables or the catalog. The active year lives in session(), and two functions move it:
// stepYear by one, changePeriod to a chosen year. Both ask refusesYear before they change
// anything, and run RefreshCaption once the session holds the new values. New years and companies
// are left to windows that open after askedBySupervisor agrees. The remaining functions store the
// year's limits and copy payroll records.
constexpr Phrase rangeChanged{u"بازه تاریخی بروز شد", u"The range of dates was changed", u"تم تحديث نطاق التواريخ"},
    rangeMade{u"بازه تاریخی ایجاد گردید", u"The range of dates was stored", u"تم إنشاء نطاق التواريخ"},
    endsTooEarly{u"آخرین روز سال پیش از نخستین روز آن است", u"The year's last day lies before its first",
                 u"آخر يوم من السنة يسبق أول يوم فيها"},
    yearChanged{u"تغییر سال مالی به %1", u"The fiscal year is now %1", u"تم تغيير السنة المالية إلى %1"},
    ownBooks{
        u"سال مالی %1 دفتر جداگانه دارد. آن را از فهرست شرکت‌ها باز کنید.",
        u"The year %1 has books of its own. Open it from the list of companies.",
        u"للسنة %1 دفاتر خاصة بها. افتحها من قائمة الشركات."},
    noDirection{u"پارامتر باید n (سال بعد) یا p (سال قبل) باشد.",
                u"The parameter is n for the next year or p for the one before.",
                u"المعامل هو n للسنة التالية أو p للسابقة."};

void limitDates(Call&) {
    const QString year = session().ActiveYear;
    TFrmGetDate& period = FrmGetDate();
    TZyQuery query = companyQuery();
    // Decides twice: whether the window opens with the stored days, and later whether the row is
    // updated or inserted.
    const bool stored = query.ExecSQL(sql("Select * From [Year] Where YearNum=%n", year)) > 0;
    if (stored) {
        period.EdtT1 = query.text(u"AzTarikh");
        period.EdtT2 = query.text(u"TaTarikh");
    }
    if (period.ShowForm() != AnswerYes) return;
    // A year of a single day passes, since equal dates aren't refused.
    if (period.TT1 > period.TT2) return ShowInfoBox(endsTooEarly);  // no date would lie in the year
    // Both statements take first day, last day and year in this order, so one list of values
    // serves either.
    query.RunSQL(sql(stored ? SqlText<3>("Update [Year] Set AzTarikh=%s, TaTarikh=%s Where YearNum=%n")
                            : "Insert Into [Year](AzTarikh, TaTarikh, YearNum) Values(%s,%s,%n)",
                     period.TT1, period.TT2, year));
    ShowInfoBox(stored ? rangeChanged : rangeMade);
}

// The connection stays, so a year with books of its own would be written into those of this one.
bool refusesYear(const QString& year) {
    // Shows the message itself; on true the functions that call it just return.
    const bool isElsewhere = isYearOfOtherBooks(year, DmHesab().ServerDatabase);
    if (isElsewhere) ShowInfoBox(ownBooks.text().arg(year));
    return isElsewhere;
}

void stepYear(Call& call) {
    const QString direction = call.p1.trimmed().toLower();
    // Anything else is an error of the script, not a silent standstill. " N " passes, as spaces
    // and case are gone by now.
    if (direction != u"n" && direction != u"p") throw ScriptError(noDirection);
    const QString year = QString::number(CleanTextToInt64(session().ActiveYear) + (direction == u"n" ? 1 : -1));
    // From 1402 "n" looks for 1403 and "p" for 1401. The year must be in the menu of this user,
    // for the same start form and the open company.
    const int offered = mainQuery().ExecSQL(
        sql("Select MenuNum From MenuProgram Where ParentCode=%n And AppForm=%u And YearName=%s And %c",
            session().CurrentUserId, session().StartFormName, year, entriesOfCompany(DmHesab().ServerDatabase)));
    // A year that isn't offered ends the step without a word; the message about separate books
    // appears just for an offered one.
    if (offered == 0 || refusesYear(year)) return;
    session().ActiveYear = year;
    services().definitions->run("RefreshCaption", {}, {}, {});
    ShowInfoBox(yearChanged.text().arg(year));
}

// p1 is the script for the year, p2 the period codes. Without the supervisor's consent no window
// opens and the call ends.
void openNextYear(Call& call) {
    if (askedBySupervisor(call)) showNewYearWindow(call.p1, call.p2);
}

void addCompany(Call& call) {
    if (askedBySupervisor(call)) showNewCompanyWindow();
}

// A cancelled question answers the year of a default FiscalYearAnswer, so the result is set in
// either case.
void askYear(Call& call) {
    call.result = askFiscalYear({call.p1, call.p2, call.p3}).value_or(FiscalYearAnswer{}).year;
}

// Asks for the period of the meter readings. For a user who may only look, the choice holds for himself alone.
void changePeriod(Call& call) {
    Session& now = session();
    const std::optional<YearMonth> period = askReadingPeriod({now.ActiveYear.toInt(), now.ReadingPeriod.toInt()});
    if (!period) return;
    const QString year = QString::number(period->year), month = QString::number(period->month);
    // Must stay ahead of the writes below, or a refused year would leave its month behind in the
    // dictionary.
    if (refusesYear(year)) return;
    // Just the month goes into the dictionary. The year is kept in the session alone, whatever the
    // user's rights.
    if (hasRight(call, Right::Any))
        DmLocal().connection().run(sql("Update Dictionary Set DicValue=%s Where DicName='DorehRara'", month));
    // The option list in memory is set for everyone, so that [DorehRara] gives the new month at
    // once, without the dictionary being read again.
    DmLocal().OptionList.SetByName(QStringLiteral("DorehRara"), month);
    now.ReadingPeriod = month;
    now.ActiveYear = year;
    services().definitions->run("RefreshCaption", {}, {}, {});
}

// People who have a record in the target month keep it.
void copyMonth(const QString& table, const MonthMove& move) {
    // Top 0 fetches no record but still brings the field names, so columns added to the table
    // later are copied as well.
    TZyQuery query = companyRecords(sql("Select Top 0 * From %i", table));
    QStringList columns;
    // Year and month are given new values in the statement, and the old Id must not be carried
    // into the new record.
    for (int field = 0; field < query.fieldCount(); ++field)
        if (!QStringList{"Id", "ActiveYear", "ActiveMonth"}.contains(query.fieldName(field), Qt::CaseInsensitive))
            columns += sqlserver::identifier(query.fieldName(field));
    // The column list stands twice in the same order, so each value lands in its own field. With
    // people 10 and 11 in the source month and 11 already in the target month, just 10 is copied;
    // a second run adds nothing for him.
    query.RunSQL(sql(
        "Insert Into %i(ActiveYear,ActiveMonth,%c) Select %n,%n,%c From %i s Where ActiveYear=%n And ActiveMonth=%n "
        "And Not Exists (Select t.Id From %i t Where t.ActiveYear=%n And t.ActiveMonth=%n And "
        "t.SubjectFreeCode=s.SubjectFreeCode)",
        table, columns.join(u','), move.to.year, move.to.month, columns.join(u','), table, move.from.year,
        move.from.month, table, move.to.year, move.to.month));
}

void copyPayrollMonth(Call&) {
    Session& now = session();
    const int year = now.ActiveYear.toInt();
    const std::optional<MonthMove> move =
        askMonthMove({{year, now.ActiveMonth.toInt()}, {year, now.ActiveMonthL.toInt()}});
    if (!move) return;
    // Both months are remembered before the target is tested, so the choice stays in the session
    // even when nothing is copied.
    now.ActiveMonth = QString::number(move->from.month);
    now.ActiveMonthL = QString::number(move->to.month);
    // A zero in the target's month or year means that there is nowhere to copy to.
    if (move->to.month == 0 || move->to.year == 0) return;
    // One transaction for both tables: a failure in the second must not leave the first copied
    // alone.
    sqlserver::Transaction transaction(DmHesab().connection());
    for (const char* table : {"Karkerd", "KarkerdSubjectFree"}) copyMonth(table, *move);
    transaction.commit();
}

}  // namespace

// needs tests the right before LimitDate and MoveMonth start. ChangeDoreh tests it inside, because
// a user without it may still choose a period for himself.
extern const Commands yearFunctions = {
    {"NewSal", In::Library, "year script; period codes joined by -",
     "Opens the next fiscal year in books of its own, or renews its opening", openNextYear},
    {"Company", In::Library, "", "Makes a new company as a copy of the open one", addCompany},
    {"NewYear", In::Library, "year; first day; last day", "Asks for a fiscal year and answers it", askYear},
    {"ChangeDoreh", In::Library, "", "Asks for the active year and the period of the meter readings", changePeriod},
    {"MoveMonth", In::Library, "", "Copies the work records of one payroll month into another",
     needs(Right::Insert, copyPayrollMonth)},
    {"LimitDate", In::Library, "", "Asks for the first and last day of the active year and stores them",
     needs(Right::Edit, limitDates)},
    {"SelectYear", In::Library, "n or p", "Makes the company's next or previous year the active one, in the same books",
     stepYear},
};

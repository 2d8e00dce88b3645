// The month's attendance into each person's row of the memory table: days, times, allowances, and the bonus of one who
// leaves. The columns have the fixed names of the payroll forms.
#include "actions/ScriptError.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/OwnQueries.h"
#include "forms/list/commands/payroll/WorkMonth.h"
#include "forms/list/engines/RowWalk.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/TextRules.h"

#include <cmath>

namespace {

// Turns the attendance sheets of the active month, and the hourly leave in PayRollTime, into the
// payroll fields of the memory table. fillAttendance loads both sets of records once, keyed by
// person. For each row it has countMonth build a WorkMonth, which the write functions then spread
// over the fields through PersonRow. The order of writing matters, because leaversBonus reads back
// fields that writeDays has just set. The rule sets the two registered commands apart: whether a
// blank day ends the month, and whether the bonus reaches back beyond the active year.
struct AttendanceRule {
    bool blankDayEndsMonth = false;
    bool bonusOfAllYears = false;
};

// A view of one row, built anew for each step of the walk. The setters are const because they
// change the table behind the reference and not this struct.
struct PersonRow {
    GridTable& rows;
    int row;
    QString code;

    QString text(QStringView field) const { return rows.GetByField(field, row).trimmed(); }
    double number(QStringView field) const { return CleanTextToReal(text(field)); }
    qint64 whole(QStringView field) const { return CleanTextToInt64(text(field)); }
    void set(QStringView field, const QString& value) const { rows.SetByField(field, row, value); }
    // llrint follows the current rounding mode, by default halves to even: 2.5 becomes 2 and 3.5
    // becomes 4.
    void setRounded(QStringView field, double value) const { set(field, QString::number(std::llrint(value))); }
    void setTime(QStringView field, double minutes) const { set(field, MinutesToTimeText(minutes)); }
};

qint64 activeMonth() {
    return CleanTextToInt64(placeholderNamed(u"ActiveMonth"));
}

int requiredDays(const PersonRow& person) {
    static constexpr Phrase noDays{u"روزهای موظف (F20) برای %1 عدد صحیح نیست",
                                   u"The required days (F20) of %1 are not a whole number",
                                   u"أيام العمل المطلوبة (F20) لـ %1 ليست عددا صحيحا"};
    // toInt is strict on purpose here: an empty F20 or "30.5" stops the fill with the person's
    // code, where the lenient readers of PersonRow would go on with some number.
    bool isWhole = false;
    const int days = person.text(u"F20").toInt(&isWhole);
    if (!isWhole) throw ScriptError(noDays.text().arg(person.code));
    return days;
}

void writeDays(const PersonRow& person, const WorkMonth& month, bool leaveIsPaid) {
    person.setRounded(u"F6", month.workDays);
    person.setRounded(u"F7", month.holidays);
    person.setRounded(u"FF7", month.closedDays);
    person.setRounded(u"F3", month.absences);
    person.setRounded(u"F28", month.leaveDays);
    person.setRounded(u"F21", month.holidaysAgainstLeave);
    // F2 holds the days to be paid. 20 work days, 4 holidays, 1 absence and 2 days of leave make
    // 27, or 25 when leave is unpaid. Closed days and F21 aren't part of the sum.
    person.setRounded(u"F2", month.workDays + month.holidays + month.absences + (leaveIsPaid ? month.leaveDays : 0));
}

// Hourly leave counts beyond its allowance S66, and a month without any earns the allowance. S64 hours are forgiven.
double netShortfall(const WorkMonth& month, const TZyQuery& sheet, int hourlyLeave) {
    // S66 and S64 are in hours, all else here in minutes.
    const double allowed = CleanTextToReal(sheet.text(u"S66")) * 60,
                 forgiven = CleanTextToReal(sheet.text(u"S64")) * 60;
    double minutes = month.shortfall;
    // With an allowance of 120 and a shortfall of 60, leave of 150 gives 90, leave of 50 leaves
    // 60, and no leave at all gives -60.
    if (hourlyLeave >= allowed || hourlyLeave == 0) minutes += hourlyLeave - allowed;
    if (forgiven == 0) return minutes;
    // Forgiving 60 minutes turns 90 into 30 and -60 into 0. Without forgiven hours the line above
    // returns the figure as it is, so a negative one can reach F30 and F4.
    return minutes - forgiven < 1 ? 0 : minutes - forgiven;
}

void writeTimes(const PersonRow& person, const WorkMonth& month, double shortfall) {
    // This comes first because requiredDays may throw; none of this person's fields has been
    // written by then.
    person.setTime(u"F8", requiredDays(person) * month.standardDay);
    person.setTime(u"F9", month.worked);
    person.setTime(u"STi", month.worked - month.rested);
    // The same shortfall twice: plain minutes in F30, a time text in F4. The overtime in F29 and
    // F5 differs more, since F5 also includes the minutes worked on holidays.
    person.setRounded(u"F30", shortfall);
    person.setTime(u"F4", shortfall);
    person.setRounded(u"F29", month.overtime);
    person.setTime(u"F5", month.overtime + month.holidayMinutes);
    person.set(u"S69", roundedText(Amount(month.nightMinutes)));
}

struct ShiftAllowance {
    double percent = 0;
    int days = 0;
};

ShiftAllowance shiftAllowance(const WorkMonth& month) {
    constexpr int mostDays = 15;
    // Each comparison adds 1 or 0, so kinds is the number of different shifts worked in the month,
    // from 0 to 3.
    const int kinds = (month.mornings > 0) + (month.evenings > 0) + (month.nights > 0);
    const int all = month.mornings + month.evenings + month.nights;
    if (kinds < 2) return {};
    // All three kinds: 10 mornings, 8 evenings and 6 nights give 15 percent for 24 days. More than
    // 15 nights bring the days down to 15.
    if (kinds == 3) return {15, month.nights > mostDays ? mostDays : all};
    // Mornings and evenings alone: 12 and 18 give 10 percent for 15 days, since the evenings count
    // and are capped.
    if (month.nights == 0) return {10, std::min(month.evenings, mostDays)};
    // Nights with one other kind: 10 mornings and 12 nights give 22.5 percent for 22 days. The cap
    // looks at the evenings here, so it can't apply to mornings with nights.
    return {22.5, month.evenings > mostDays ? mostDays : all};
}

void writeAllowances(const PersonRow& person, const WorkMonth& month, const WorkRules& rules) {
    const ShiftAllowance allowance = shiftAllowance(month);
    person.set(u"F31", numberText(allowance.percent));
    person.setRounded(u"NK", allowance.days);
    person.set(u"K31", zeroText);
    const qint64 limit = CleanTextToInt64(placeholderNamed(u"HShift"));
    // An HShift of 0 switches the flat pay off. With a limit of 12, a person with 12 night shifts
    // is paid for 12 times S71, and one with 13 for daysOfFlatMonth times S71.
    const bool paidFlat = limit != 0 && month.nightShifts > limit;
    person.set(u"K71", QString::number((paidFlat ? rules.daysOfFlatMonth : month.nightShifts) * person.whole(u"S71")));
    // For shift workers HK, EKT and KKT keep what the row held.
    if (rules.byShifts) return;
    person.setRounded(u"HK", month.longHolidays);
    person.setRounded(u"EKT", month.holidayMinutes);
    person.set(u"KKT", zeroText);
}

// The bonus (H29) of a person who leaves in this month (S32), by the days of service in his open months.
QString leaversBonus(const PersonRow& person, const QString& table, const AttendanceRule& rule) {
    // Characters 6 and 7 of S32 are the month: "1402/07/15" gives 7. S35 must not be 0, as it may
    // be the divisor at the end.
    if (person.number(u"S35") == 0 || CleanTextToInt64(person.text(u"S32").mid(5, 2)) != activeMonth()) return zeroText;
    const QString way = placeholderNamed(u"EidiExe").trimmed();
    if (says(way, u"کامل") || sameName(way, u"kamel")) return person.text(u"H29");

    // An empty condition lets the open months of all years count.
    const QString years = rule.bonusOfAllYears ? QString() : sql(" And ActiveYear=%n", session().ActiveYear);
    TZyQuery month =
        companyRecords(sql("Select ActiveYear,ActiveMonth,F20,F28,F3 From %c Where Tasvieh=0 And OtherFreeCode=%s%c",
                           table, person.code, years));
    double days = 0;
    for (; !month.atEnd(); month.next()) {
        // The active month's figures come from the row and not from the table. F3 and F28 were
        // just set there by writeDays, which therefore has to run before this.
        const bool isActive = month.text(u"ActiveYear") == session().ActiveYear &&
                              CleanTextToInt64(month.text(u"ActiveMonth")) == activeMonth();
        const auto figure = [&](QStringView field) {
            return isActive ? person.number(field) : CleanTextToReal(month.text(field));
        };
        // 30 required days less 1 absence and 2 days of leave add 27.
        days += figure(u"F20") - figure(u"F3") - figure(u"F28");
    }
    // F23 is the divisor unless it is 0. A bonus of 3,000,000 with 180 days of 360 comes to
    // 1,500,000.
    const double fullDays = person.number(person.whole(u"F23") != 0 ? u"F23" : u"S35");
    return QString::number(std::llrint(person.number(u"H29") * days / fullDays));
}

void copyInsurance(const PersonRow& person, bool insured) {
    // H8 goes to TH8 and so on; the uninsured get 0 there, while the H fields stay as they are.
    for (const QString field : {"H8", "H9", "H10", "H13"})
        person.set(QString(u'T' + field), insured ? person.text(field) : zeroText);
}

void fillAttendance(ListCall& call, const AttendanceRule& rule) {
    const Items items = itemsOf(call.p1, u",");
    const QString &table = items[2], &insuredField = items[4];
    WorkRules rules = WorkRules::ofActiveMonth();
    // The fifth item has two meanings: "1" stands for shifts, anything else is the name of the
    // field that tells who is insured.
    rules.byShifts = items[4] == u"1";
    rules.presenceOnHolidays = items.size() == 6 && items[5] == u"1";
    rules.blankDayEndsMonth = rule.blankDayEndsMonth;
    rules.payKindField = items[3];
    const QString ofMonth = sql("ActiveYear=%n And ActiveMonth=%n", session().ActiveYear, activeMonth());
    RecordsByKey sheets(sql("Select * From %c Where %c", table, ofMonth), QString(table + "Code"));
    RecordsByKey hours(sql("Select * From PayRollTime Where %c", ofMonth), u"OtherFreeCode");

    const auto [code, name] = fieldsOf<2>(call.memory(), Items({items[0], table + "Name"}));
    forRows(call.memory(), [&](int row) {
        const PersonRow person{call.memory(), row, code.text(row)};
        SetWaitDProgressText(row, QStringLiteral("[ %1 , %2 ]").arg(person.code, name.text(row)));
        std::vector<TZyQuery> ofPerson;
        sheets.forEach(person.code, [&](const TZyQuery& sheet) { ofPerson.push_back(sheet); });
        // A person without a sheet this month keeps the row unchanged.
        if (ofPerson.empty()) return;
        // countMonth takes all of the person's sheets, but the settings S64, S65, S66 and the
        // insured field are read from the first.
        const TZyQuery& sheet = ofPerson.front();
        WorkMonth month;
        int hourlyLeave = 0;
        try {
            month = countMonth(ofPerson, rules);
            hours.forEach(person.code, [&](const TZyQuery& leave) {
                hourlyLeave += minutesBetween(leave.text(u"STime"), leave.text(u"ETime"));
            });
        } catch (const ScriptError& noTime) {
            // The error is thrown again with the person's code in front, since the message alone
            // wouldn't tell whose times are at fault. It ends the whole fill; rows done before
            // keep their new figures.
            throw ScriptError(person.code + ": " + QString::fromUtf8(noTime.what()));
        }
        writeTimes(person, month, netShortfall(month, sheet, hourlyLeave));
        writeDays(person, month, rules.byShifts || !says(sheet.text(u"S65"), u"بلی"));
        writeAllowances(person, month, rules);
        person.set(u"F32", rules.byShifts ? zeroText : leaversBonus(person, table, rule));
        // byShifts is tested first, because insuredField is then "1" and no field name.
        copyInsurance(person, rules.byShifts || !says(sheet.text(insuredField), u"خیر"));
    });
    SetWaitDProgressText(dataRowCount(call.memory()), QStringLiteral(" "));
}

constexpr const char* names =
    "person, , table, field of the kind of pay, 1 for shifts or the field \"insured\"[, 1 for presence on holidays]";

}  // namespace

extern const Commands listAttendanceCommands = {
    {"FillKarkerd", In::List, names, "Days, times and allowances of the active month from the attendance sheets",
     with(fillAttendance, {})},
    {"FillKarkerd", In::List2, names,
     "Days, times and allowances of the active month, up to the sheet's first blank day",
     with(fillAttendance, {.blankDayEndsMonth = true, .bonusOfAllYears = true})},
};

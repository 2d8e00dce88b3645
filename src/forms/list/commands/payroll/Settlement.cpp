// What a payroll list reads from, and writes to, the books of its people: open months and their settlement, leave,
// loans, deductions, tax and the New Year's bonus. A month is open while its Tasvieh is 0.
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/payroll/IncomeTax.h"
#include "actions/engines/payroll/Loans.h"
#include "actions/engines/rows/WholeRows.h"
#include "catalog/OwnQueries.h"
#include "forms/list/engines/RowWalk.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Connects the payroll rows of a list with the stored months, loans and deductions behind them.
// settle closes months in OtherFree, and sumOpenMonths and countLeave work on the months still
// open, so they must run before it to count them. These and other readers load the records once,
// keyed by person, and then look each row up, which spares a query per row. Loans and tax are
// handed to shared engines with a rule for each kind of list. Parameters are lists of names told
// apart by position.
void settle(ListCall& call) {
    static constexpr Phrase settled{u"تسویه حساب تائید گردید", u"The settlement is confirmed", u"تم تأكيد التسوية"};
    if (!showsRows(call, NeededRows::Changed)) return;
    const Column person = Column::byName(call.grid(), call.p1), mark = Column::byName(call.grid(), call.p2);
    // Fixed once, so that the rows marked at the end are the same ones that were settled.
    const std::vector<int> rows = tickedOrCurrentRows(call.grid());
    // With 1402 and month 7 active, month 12 of 1401 is settled too, while month 8 of 1402 stays
    // open.
    const QString upToNow = sql("(ActiveYear<%n Or (ActiveYear=%n And ActiveMonth<=%n))", session().ActiveYear,
                                session().ActiveYear, CleanTextToInt64(placeholderNamed(u"ActiveMonth")));
    TZyQuery query = companyQuery();
    sqlserver::Transaction transaction(*query.connection());
    for (const int row : rows)
        query.RunSQL(sql("Update OtherFree Set Tasvieh=1 Where OtherFreeCode=%s And %c", person.text(row), upToNow));
    // One commit for all people, and the stars come after it, so no row shows as settled before
    // the table says so.
    transaction.commit();
    for (const int row : rows) mark.set(row, QStringLiteral("*"));
    ShowInfoBox(settled.text());
}

// Picks the months for sumOpenMonths and countLeave. Only countLeave looks at paysRestOfLeave.
struct OpenMonthsRule {
    bool ofAllYears = false;
    bool paysRestOfLeave = false;  // pays the rest at the months' average amount; false: sums the amounts

    QString condition() const {
        return ofAllYears ? QStringLiteral("Tasvieh=0") : sql("Tasvieh=0 And ActiveYear=%n", session().ActiveYear);
    }
};

// The bonus is at most three months of 31 days a year at the insured daily wage.
void sumOpenMonths(ListCall& call, const OpenMonthsRule& rule) {
    TRamTable& rows = call.memory();
    const Items names = itemsOf(call.p1, u",");
    const auto [person, severance, bonus, reward] = fieldsOf<4>(rows, Items({names[0], names[2], names[3], names[4]}));
    // The count for the limit takes the open months of all years, whatever the rule says; the sums
    // below follow rule.condition().
    RecordsByKey months(
        sql("Select OtherFreeCode, Count(*) As N From %c Where Tasvieh=0 Group By OtherFreeCode", names[1]),
        u"OtherFreeCode");
    RecordsByKey sums(sql("Select OtherFreeCode, Sum(%c) As SS, Sum(%c) As SE, Sum(%c) As SB From %c Where %c "
                          "Group By OtherFreeCode",
                          names[2], names[3], names[4], names[1], rule.condition()),
                      u"OtherFreeCode");
    // An option FiBimeh of 2,000,000 allows 186,000,000 a year. Six open months allow half of it,
    // 93,000,000.
    const Amount yearlyLimit(double(CleanTextToInt64(placeholderNamed(u"FiBimeh")) * 3 * 31));
    forRows(rows, [&](int row) {
        const QString code = person.text(row);
        const Amount limit = months.amount(code, u"N") * yearlyLimit / Amount(12);
        severance.set(row, wholeText(sums.amount(code, u"SS")));
        // The limit applies to the bonus alone; severance and reward are written in full.
        bonus.set(row, wholeText(std::min(sums.amount(code, u"SE"), limit)));
        reward.set(row, wholeText(sums.amount(code, u"SB")));
    });
}

// Running totals for one person. countLeave starts a fresh one for each row and feeds it his
// sheets one by one.
struct Leave {
    int months = 0, days = 0, taken = 0;
    Amount amount;

    void addMonth(const TZyQuery& sheet, const QString& amountField) {
        // Words for days that earn no leave: blank, "--", termination, having left work, and
        // absence. Anything else counts as served, a day of leave included.
        static const QStringList notServed{"", "--", "خاتمه", "ترک کار", "غیبت"};
        int served = 0;
        for (int day = 1; day <= 31; ++day) {
            // The words are compared letter by letter with literals in Persian letters, so the
            // stored text is brought to the same letters first.
            const QString word = sqlserver::withPersianLetters(sheet.text(QStringLiteral("r%1i").arg(day)).trimmed());
            served += !notServed.contains(word);
            taken += word == u"مرخصی";
        }
        ++months;
        // A month counts for 30 days at most, so that a full one of 31 earns no more than the two
        // and a half.
        days += std::min(served, 30);
        amount += amountOrZero(sheet.text(amountField));
    }

    // Two and a half days for thirty. A part of a day is half a day, from nine tenths on a whole one.
    Amount earned() const {
        const int twelfths = days % 12;
        // 30 days give 2 and a remainder of 6, so 2.5. 36 days give exactly 3, and 35 leave a
        // remainder of 11, which also makes 3.
        return Amount(days / 12 + (twelfths == 0 ? 0 : twelfths == 11 ? 1 : 0.5));
    }
};

void countLeave(ListCall& call, const OpenMonthsRule& rule) {
    TRamTable& rows = call.memory();
    const Items names = itemsOf(call.p1, u",");
    const auto [person, earned, taken, rest, amount] =
        fieldsOf<5>(rows, Items({names[0], names[2], names[3], names[4], names[5]}));
    // The query has to name each field that addMonth reads: the amount and r1i to r31i.
    QString fields = names[5];
    for (int day = 1; day <= 31; ++day) fields += QStringLiteral(",r%1i").arg(day);
    RecordsByKey sheets(sql("Select OtherFreeCode,%c From %c Where %c", fields, names[1], rule.condition()),
                        u"OtherFreeCode");
    forRows(rows, [&](int row) {
        Leave leave;
        sheets.forEach(person.text(row), [&](const TZyQuery& sheet) { leave.addMonth(sheet, names[5]); });
        // Can be below 0 when more leave was taken than earned. The rest is shown that way, but
        // the pay for it stops at 0.
        const Amount left = leave.earned() - Amount(leave.taken);
        // Three months of 30 days earn 7.5; with 4 taken, 3.5 are left. Amounts of 9,000,000 in
        // all average 3,000,000 a month, so the pay is 10,500,000.
        const Amount pay = std::max(left * leave.amount / Amount(leave.months), Amount());
        earned.set(row, leave.earned().text());
        taken.set(row, QString::number(leave.taken));
        rest.set(row, left.text());
        amount.set(row, wholeText(rule.paysRestOfLeave ? pay : leave.amount));
    });
}

void sumDeductions(ListCall& call) {
    TRamTable& rows = call.memory();
    // Row 1 is read for the year and month below, so an empty table has to leave here.
    if (dataRowCount(rows) == 0) return;
    const Items names = itemsOf(call.p1, u",");
    const auto [year, month, person, target] = fieldsOf<4>(rows, names);
    // One query serves the whole table, so all rows are taken to belong to the month of row 1.
    RecordsByKey sums(
        sql("Select %c As Person, Sum(%c) As SPrice From %c Where ActiveYear=%n And ActiveMonth=%n Group By %c",
            names[2], names[5], names[4], year.text(1), month.text(1), names[2]),
        u"Person");
    forRows(rows, [&](int row) { target.set(row, sums.text(person.text(row), u"SPrice")); });
}

void deductLoans(ListCall& call, const LoanRule& rule) {
    // The rule decides how the loans are recorded; the names in p1 go on unsplit.
    takeInstalments(call.memory(), dataRowCount(call.memory()), call.p1, rule, hasRight(call, Right::Any));
}

// rows picks the table to work on, tax goes on to computeIncomeTax unchanged.
struct ListTaxRule {
    RowsOf rows = RowsOf::EitherInUse;
    TaxRule tax = {};
};

void deductTax(ListCall& call, const ListTaxRule& rule) {
    GridTable& rows = rowsOf(call, rule.rows);
    // Named, so that it lives until the function ends and covers the writes of computeIncomeTax.
    const BulkWrite writing(rows);
    computeIncomeTax(rows, dataRowCount(rows), call.p1, rule.tax);
}

void computeBonus(ListCall& call) {
    GridTable& rows = call.active();
    // Commas part the parameter first, then dashes part its second and third items: days worked,
    // days of the month and wage, then the factors of bonus and reward.
    const Items items = commaItems(call.p1), fields = itemsOf(items[1], u"-"), factors = itemsOf(items[2], u"-");
    const Amount bonusFactor(CleanTextToReal(factors[0])), rewardFactor(CleanTextToReal(factors[1]));
    const Column person = Column::byField(rows, items[0]);
    RecordsByKey months(sql("Select * From KarkerdSubjectFree Where ActiveYear=%n", session().ActiveYear),
                        u"SubjectFreeCode");
    forRows(rows, [&](int row) {
        const auto write = [&](const QString& field, Amount value) { rows.SetByField(field, row, wholeText(value)); };
        // They start at 0, so a person without records this year gets 0 in E, P and SumEP, while
        // his monthly columns stay untouched.
        Amount bonuses, rewards;
        months.forEach(person.text(row), [&](const TZyQuery& month) {
            const Amount wages = amountOrZero(month.text(fields[0])) * amountOrZero(month.text(fields[2]));
            const Amount days = amountOrZero(month.text(fields[1]));
            // 15 of 30 days at a wage of 6,000,000 with the factor 2 give a bonus of 6,000,000.
            const Amount bonus = bonusFactor * wages / days, reward = rewardFactor * wages / days;
            // The month's number completes the column's name: month 3 goes to E3 and P3.
            write(u'E' + month.text(u"ActiveMonth"), bonus);
            write(u'P' + month.text(u"ActiveMonth"), reward);
            // Added up unrounded. Rounding comes with each write, so E can differ slightly from
            // the sum of the monthly cells.
            bonuses += bonus;
            rewards += reward;
        });
        write("E", bonuses);
        write("P", rewards);
        write("SumEP", bonuses + rewards);
    });
}

void copyMonthFigures(ListCall& call) {
    TZyQuery month = companyQuery();
    // p2 is both the list of fields to select and the list of columns to fill, so the names must
    // be the same on both sides.
    const QString statement = sql("Select %c From %c Where Year=%n And Month=%n", call.p2, call.p3,
                                  session().ActiveYear, placeholderNamed(u"ActiveMonth"));
    // Without a record for the month the rows keep what they have.
    if (month.ExecSQL(statement) == 0) return;
    for (const QString& field : itemsOf(call.p2, u",")) {
        const Column column = Column::byField(call.memory(), field);
        const QString value = month.text(field);
        forRows(call.memory(), [&](int row) { column.set(row, value); });
    }
}

// The new rows stand before the one that was the last.
void rowsFromItems(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items names = itemsOf(commaItems(call.p1).all().join(u','), u",");
    const QString &key = names[1], &prefix = names[5];
    // The order by person is essential: the inner loop below gathers neighbouring records, and
    // unsorted ones would give a person several rows.
    TZyQuery item = companyRecords(sql("Select * From %c Order By %c", names[0], key));
    for (int row = std::max(1, rows.rowCount() - 1); !item.atEnd(); ++row) {
        rows.AppRow(row, call.grid());
        // Copied, because item moves on within the inner loop. That loop passes at least this
        // record, so the outer one always gets further.
        const QString person = item.text(key);
        rows.SetByField(key, row, person);
        for (; !item.atEnd() && item.text(key) == person; item.next()) {
            rows.SetByField(names[2], row, item.text(u"S2"));
            // With the prefix K, an item 3 goes to K3. If a person has the same item twice, the
            // later amount stays.
            rows.SetByField(QString(prefix + item.text(names[3]).trimmed()), row, item.text(names[4]));
        }
    }
}

constexpr const char* sumNames = "person, table, severance, bonus, reward";
constexpr const char* leaveNames = "person, table, earned, taken, left, amount";
constexpr const char* loanNames = "year, month, [field of Vam:]person, sum";

}  // namespace

// A name may stand here several times for different kinds of list, with its own rule for each;
// ScanVam has three. settle alone is tied to the right to edit.
extern const Commands listSettlementCommands = {
    {"Tasvieh", In::PlainLists, "person; mark",
     "Settles the months up to the active one of the ticked people, else the current one", needs(Right::Edit, settle),
     twoPacked},
    {"ScanTasviehi", In::List, sumNames, "Sums the year's open months; the bonus is limited by the option FiBimeh",
     with(sumOpenMonths, {})},
    {"ScanTasviehi", In::List2, sumNames, "Sums all open months; the bonus is limited by the option FiBimeh",
     with(sumOpenMonths, {.ofAllYears = true})},
    {"ScanMorakhasi", In::List, leaveNames,
     "Leave earned, taken and left in the year's open months, and their amounts' sum", with(countLeave, {})},
    {"ScanMorakhasi", In::List2, leaveNames,
     "Leave earned, taken and left in all open months, and the pay for the rest",
     with(countLeave, {.ofAllYears = true, .paysRestOfLeave = true})},
    {"ScanKosorat", In::PlainLists, "year, month, person, target, table, amount field",
     "Each person's deductions in the month of the first row", sumDeductions},
    {"ScanVam", In::List, loanNames, "Takes the month's loan instalments, into V1 to V12 of the loan",
     with(deductLoans, {.record = LoanRecord::MonthByMonth})},
    {"ScanVam", In::List2, loanNames, "Takes the month's loan instalments and lowers the loans' balances",
     with(deductLoans, {.record = LoanRecord::WithBalance})},
    {"ScanVam", In::TabbedList, loanNames, "Takes the month's loan instalments and adds them to the row's sum",
     with(deductLoans, {.addsToCell = true, .waitsForStart = false, .repaidShowsNothing = true})},
    {"ScanTax", In::PlainLists, "income, tax[, table]", "Income tax over all brackets up to the income's",
     with(deductTax, {})},
    {"ScanTax", In::TabbedList, "income, tax[, table]", "Income tax of the income's own bracket",
     with(deductTax, {.rows = RowsOf::Memory, .tax = {.ownBracketOnly = true}})},
    {"EidiVaPadash", In::PlainLists, "person, days worked-days of the month-wage, bonus factor-reward factor",
     "Bonus and reward of each month into E1, P1 and so on, their sums into E, P and SumEP", computeBonus},
    {"FillPersonel", In::PlainLists, "; field[,field]; table",
     "Every row gets these fields of the active month's record", copyMonthFigures, Unpack{3, 3, true}},
    {"PayRollTadilOther", In::Lists, "table, person, name column, item field, amount field, prefix",
     "A row for each person of the table, with a column for each of his items", rowsFromItems},
};

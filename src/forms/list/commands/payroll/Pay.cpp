// Payroll figures that follow from the rows of the memory table alone. The attendance has left the days to be paid in
// F2, the holidays among them in F7 and the days of leave in F28.
#include "actions/engines/rows/RowRuns.h"
#include "actions/engines/rows/Sides.h"
#include "forms/list/engines/RowWalk.h"
#include "toolkit/values/AmountRules.h"

#include <cmath>

namespace {

// Computes leave balances, daily rates, pay and corrections from columns whose names come as
// parameters, and writes the results back into the same rows. Commands for single rows resolve
// their columns once and then walk with forRows; the two that sum up a person go through
// foldPeople. Order between commands matters: correctByContract lowers F2, which computePay
// multiplies by the rate, and it subtracts again each time it runs. This text is the basis of pay
// that both computePay and dropLeave look for.
constexpr QStringView monthLessHolidays = u"بر اساس ماه - تعطیلات";

// The first row of a person's run takes the result and the Tag 0, his other rows the Tag 1.
template <class Fold>
void foldPeople(GridTable& rows, const Column& person, Fold fold) {
    const Column tag = Column::byField(rows, u"Tag");
    // A run is a stretch of neighbouring rows, so a person's rows must stand together to give one
    // result.
    for (const RowRun run : rowRuns({person}, rows.rowCount() - 1)) {
        fold(run);
        // The comparison gives 0 or 1: rows 4 to 6 of one person get the Tags 0, 1, 1.
        for (int row = run.first; row <= run.last; ++row) tag.set(row, QString::number(row != run.first));
    }
}

void balanceLeave(ListCall& call) {
    const Items names = commaItems(call.p1);
    const auto [person, taken, allowed, rest] = fieldsOf<4>(call.memory(), names);
    // The fifth parameter is a number and not a column, such as 2.5 days a month.
    const Amount monthly(CleanTextToReal(names[4]));
    foldPeople(call.memory(), person, [&](RowRun run) {
        // Each row of the run counts as one month: four rows at 2.5 earn 10, and with 7 taken 3
        // are left. The sum is made before the first row's own figure is overwritten below.
        const Amount earned = monthly * Amount(run.size()), used = sumOfRun(taken, run);
        allowed.set(run.first, roundedText(earned));
        taken.set(run.first, roundedText(used));
        rest.set(run.first, roundedText(earned - used));
    });
}

void itemsIntoColumns(ListCall& call) {
    const Items names = commaItems(call.p1);
    const auto [person, item, amount] = fieldsOf<3>(call.memory(), names);
    const QString prefix = names[3].trimmed();
    foldPeople(call.memory(), person, [&](RowRun run) {
        // With the prefix K, an item 12 fills the column K12 of the person's first row. If an item
        // occurs twice in the run, the later amount stays.
        for (int row = run.first; row <= run.last; ++row)
            call.memory().SetByField(QString(prefix + item.text(row)), run.first, amount.text(row));
    });
}

// A rate with a fraction is rounded and then raised by one.
Amount dailyRate(Amount wage, Amount days) {
    const Amount rate = wage / days;
    // 9,000,000 over 30 days is exactly 300,000 and stays. Over 31 it is 290,322.58, which rounds
    // to 290,323 and becomes 290,324.
    return rate == rate.truncated() ? rate : Amount(std::nearbyint(rate.toDouble()) + 1);
}

void computePay(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items names = itemsOf(call.p1, u",");
    const auto [kind, wage, rate, pay, monthDays, holidays, basis] = fieldsOf<7>(rows, names);
    const auto [paidDays, leaveDays, leaveUnpaid] = fieldsOf<3>(rows, commaItems("F2,F28,S65"));
    const Amount usualWorkDays(26);
    bool holidaysAreFixed = false;
    // What counts is whether this parameter reads as a whole number; its value isn't kept. If it
    // does, a month has 26 work days, otherwise the name is that of the holidays' column.
    names[5].toLongLong(&holidaysAreFixed);

    forRows(rows, [&](int row) {
        const QString wageText = wage.text(row);
        // Anyone not paid by the month has the wage as daily rate: 26 paid days at 300,000 give
        // 7,800,000.
        if (!says(kind.text(row), u"ماهانه")) {
            rate.set(row, wageText);
            return pay.set(row, QString::number(wholeNumber(paidDays, row) * CleanTextToInt64(wageText)));
        }
        const Amount monthly = wage.amount(row);
        const bool byWorkDays = says(basis.text(row), monthLessHolidays);
        // 31 days with 5 holidays leave 26 to divide the wage by.
        const Amount workDays =
            holidaysAreFixed ? usualWorkDays : monthDays.amount(row) - Amount(double(wholeNumber(holidays, row)));
        const Amount daily = dailyRate(monthly, byWorkDays ? workDays : monthDays.amount(row));
        rate.set(row, daily.text());
        // On work days the wage is whole unless S65 says that leave is unpaid. Otherwise it is
        // whole when both day counts have the same text, so "30" and "30.0" would differ.
        const bool paidWhole =
            byWorkDays ? !says(leaveUnpaid.text(row), u"بلی") : monthDays.text(row) == paidDays.text(row);
        // At 300,000 a day, 2 days of leave turn 7,800,000 into 7,200,000. On the plain month, 28
        // paid days give 8,400,000.
        const Amount part = byWorkDays ? monthly - daily * leaveDays.amount(row) : daily * paidDays.amount(row);
        // The whole wage is copied as text and not computed from the rate, which may have been
        // raised: 31 times 290,324 would be 9,000,044 instead of 9,000,000.
        pay.set(row, paidWhole ? wageText : wholeText(part));
    });
}

std::array<Column, 2> twoColumns(const ListCall& call) {
    return fieldsOf<2>(call.memory(), Items({call.p1, call.p2}));
}

void correctByContract(ListCall& call) {
    const auto [kind, insured] = twoColumns(call);
    const auto [paidDays, holidays] = fieldsOf<2>(call.memory(), commaItems("F2,F7"));
    const std::vector<Column> insurance = joinedFields(call.memory(), "F10-F11-F12-F13");
    forRows(call.memory(), [&](int row) {
        // 30 paid days with 4 holidays become 26. The insurance test below is made for every kind
        // of pay.
        if (says(kind.text(row), u"روزمزد"))
            paidDays.set(row, QString::number(wholeNumber(paidDays, row) - wholeNumber(holidays, row)));
        if (!says(insured.text(row), u"خیر")) return;
        for (const Column& figure : insurance) figure.set(row, zeroText);
    });
}

void dropLeave(ListCall& call) {
    const auto [basis, leave] = twoColumns(call);
    forRows(call.memory(), [&](int row) {
        if (says(basis.text(row), monthLessHolidays)) leave.set(row, zeroText);
    });
}

void dropInsurance(ListCall& call) {
    const auto [test, target] = twoColumns(call);
    const QString value = call.p3;
    forRows(call.memory(), [&](int row) {
        if (says(test.text(row), value) || test.text(row) == u"--") target.set(row, zeroText);
    });
}

void keepLarger(ListCall& call) {
    const auto [first, second] = twoColumns(call);
    forRows(call.memory(),
            [&](int row) { (first.amount(row) <= second.amount(row) ? first : second).set(row, zeroText); });
}

void limitAmount(ListCall& call) {
    const auto [amount, limit] = twoColumns(call);
    forRows(call.memory(), [&](int row) {
        // The limit's text is copied as it stands. An amount equal to its limit isn't touched, and
        // a limit of 0 takes a positive amount down to 0.
        if (limit.amount(row) < amount.amount(row)) amount.set(row, limit.text(row));
    });
}

void zeroWhereEmpty(ListCall& call) {
    const auto [first, second, firstTarget, secondTarget] = fieldsOf<4>(call.memory(), commaItems(call.p1));
    forRows(call.memory(), [&](int row) {
        // The two pairs are independent: the first column decides about the third, the second
        // about the fourth.
        if (first.text(row).isEmpty()) firstTarget.set(row, zeroText);
        if (second.text(row).isEmpty()) secondTarget.set(row, zeroText);
    });
}

void zeroWithoutSeniority(ListCall& call) {
    const auto [insuredDays, target] = fieldsOf<2>(call.memory(), commaItems(call.p1));
    const qint64 needed = CleanTextToInt64(placeholderNamed(u"BimehInOlad"));
    forRows(call.memory(), [&](int row) {
        // Exactly the needed number of days is enough to keep the target.
        if (wholeNumber(insuredDays, row) < needed) target.set(row, zeroText);
    });
}

void surplusOrDeficit(ListCall& call) {
    const auto [first, second, surplus, deficit] = fieldsOf<4>(call.memory(), commaItems(call.p1));
    forRows(call.memory(), [&](int row) {
        const Amount difference = first.amount(row) - second.amount(row);
        (difference < Amount() ? deficit : surplus).set(row, roundedText(magnitude(difference)));
    });
}

}  // namespace

// Functions that read p2 or p3 are registered with twoPacked or threePacked; the others split p1
// at its commas themselves.
extern const Commands listPayCommands = {
    {"PayRollMorakhasi", In::Lists, "person, taken, allowed, left, days a month",
     "The first of a person's rows gets his balance of leave and the Tag 0", balanceLeave},
    {"PayRollTadil", In::Lists, "person, item, amount, prefix",
     "The first of a person's rows gets his amounts in the columns prefix and item, and the Tag 0", itemsIntoColumns},
    {"ControlPay", In::PlainLists, "kind of pay, wage, daily rate, pay, days of the month, holidays or a number, basis",
     "The daily rate and the month's pay", computePay},
    {"ControlPersonel", In::PlainLists, "kind of pay; insured",
     "Day labourers aren't paid for holidays; the uninsured get 0 in F10 to F13", correctByContract, twoPacked},
    {"ControlMorkhasi", In::PlainLists, "basis; leave",
     "No leave for those who are paid by the month less its holidays", dropLeave, twoPacked},
    {"ControlBimeh", In::PlainLists, "column; target; value",
     "The target is 0 where the column holds the value or \"--\"", dropInsurance, threePacked},
    {"ControlNobat", In::PlainLists, "column; column", "The smaller of two amounts becomes 0, of equal ones the first",
     keepLarger, twoPacked},
    {"ControlEidi", In::PlainLists, "amount; limit", "An amount is cut down to its limit", limitAmount, twoPacked},
    {"ControlES", In::PlainLists, "first, second, first target, second target",
     "A target is 0 where its column is empty", zeroWhereEmpty},
    {"ScanSabegheh", In::PlainLists, "days insured, target", "The target is 0 below the days of the option BimehInOlad",
     zeroWithoutSeniority},
    {"ExeKE", In::PlainLists, "column, column, surplus, deficit",
     "The difference of two columns as a surplus or a deficit", surplusOrDeficit},
};

/*
 * Takes the instalments due in each row's year and month from the matching loans in Vam, and
 * writes their sum into the row. takeInstalments sends each loan through takeIntoMonth, which
 * rewrites one month's field and adds up all twelve, or through takeNext, which goes by the last
 * month that was taken. Both save through store. The sums are shown even when the transaction
 * isn't committed.
 */
#include "actions/engines/payroll/Loans.h"

#include "actions/Parameters.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DmHesab.h"
#include "session/NumberFormat.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

struct Month {
    // The year must be declared first, as the default comparison follows the order of the fields:
    // month 12 of one year comes before month 1 of the next.
    qint64 year, month;
    auto operator<=>(const Month&) const = default;
};

struct Loan {
    explicit Loan(const TZyQuery& record)
        : total(amountOrZero(record.text(u"TPrice"))),
          paid(amountOrZero(record.text(u"TMondeh"))),
          first(amountOrZero(record.text(u"FGhest"))),
          regular(amountOrZero(record.text(u"TGhest"))),
          last{CleanTextToInt64(record.text(u"AcTiveYear")), CleanTextToInt64(record.text(u"AcTiveMonth"))},
          firstMonth(CleanTextToInt64(record.text(u"StartMonth"))) {}

    Amount total, paid, first, regular;
    Month last;         // in which an instalment was taken
    qint64 firstMonth;  // 0 before the first instalment
};

void store(TZyQuery& record, const Loan& loan, Month now, Amount paid) {
    record.setField(u"AcTiveYear", QString::number(now.year));
    record.setField(u"AcTiveMonth", QString::number(now.month));
    record.setField(u"TMondeh", paid.text());
    // Written once and then kept, since instalmentOf recognises the month of the first instalment
    // by it.
    if (loan.firstMonth == 0) record.setField(u"StartMonth", QString::number(now.month));
    // takeNext never takes more than is left, so its last instalment makes the two exactly equal.
    if (paid == loan.total) record.setField(u"Vaziat", QStringLiteral("تسویه"));
    record.post();
}

// The start is a month without a year: a loan that was last paid in an earlier month has gone round the new year.
bool hasStarted(const TZyQuery& record, const Loan& loan, Month now) {
    if (loan.last.year != now.year) return loan.last.year < now.year;
    const qint64 start = CleanTextToInt64(record.text(u"StartMonths"));
    // With a start in month 10, a last instalment in month 2 and now month 3, 10 <= 3 fails; but
    // something was paid and 2 < 10, so the loan began before the new year.
    return start <= now.month || (loan.firstMonth != 0 && loan.paid > Amount() && loan.last.month < start);
}

// For the same reason, the month of the first instalment comes again after a year, and is then a month like the others.
Amount instalmentOf(const Loan& loan, Month now) {
    // Say the first instalment fell in month 5. Asked for month 5 again when month 7 has been
    // taken, last > now still gives the first amount. A year later more than that is paid and last
    // lies before now, so the regular one is due.
    const bool isFirst = loan.firstMonth == now.month && (loan.paid <= loan.first || loan.last > now);
    return loan.firstMonth == 0 || isFirst ? loan.first : loan.regular;
}

// The instalment that closed a loan may have been only what was left.
Amount takenBefore(const TZyQuery& record, const Loan& loan, Month now, const LoanRule& rule) {
    const Amount planned = instalmentOf(loan, now);
    if (loan.paid < loan.total) return planned;
    if (rule.repaidShowsNothing) return {};
    // MonVam holds an instalment only under WithInstalment, and only that of the last month taken.
    // If 30 closed the loan where 100 was planned, 30 is shown again; without a positive MonVam
    // the plan stands.
    if (rule.record != LoanRecord::WithInstalment || loan.last != now) return planned;
    const Amount closing = amountOrZero(record.text(u"MonVam"));
    return closing > Amount() ? std::min(closing, planned) : planned;
}

Amount takeNext(TZyQuery& record, Month now, const LoanRule& rule) {
    const Loan loan(record);
    if (rule.waitsForStart && !hasStarted(record, loan, now)) return {};
    // Must come before the check for a repaid loan, or the month that closed it would show nothing
    // when it is taken again.
    if (loan.last >= now) return takenBefore(record, loan, now, rule);
    if (loan.paid >= loan.total) return {};

    // With 30 left and an instalment of 100, only 30 is taken.
    const Amount taken = std::min(instalmentOf(loan, now), loan.total - loan.paid);
    const Amount balance =
        rule.record == LoanRecord::WithBalance ? amountOrZero(record.text(u"MonVam")) - taken : taken;
    record.edit();
    if (rule.record != LoanRecord::PaidSoFar) record.setField(u"MonVam", balance.text());
    store(record, loan, now, loan.paid + taken);
    return taken;
}

Amount plannedInstalment(const TZyQuery& record, const Loan& loan, Month now) {
    if (loan.firstMonth > now.month) return {};
    const qint64 lent = CleanTextToInt64(record.text(u"Tvam").mid(5, 2));
    // Of 1000 with a first instalment of 100 and then 300 each, 900 / 300 = 3 months remain. Lent
    // in month 5, the loan is still due in month 8 and over in month 9, as 3 < 4. The test for
    // zero also protects the division.
    const bool isOver = now.month > lent && loan.last.year == now.year && !loan.regular.isZero() &&
                        (loan.total - loan.first) / loan.regular < Amount(double(now.month - lent));
    if (isOver) return {};
    return loan.firstMonth == 0 || loan.firstMonth == now.month ? loan.first : loan.regular;
}

// What an earlier run put into the month's field is replaced, so it doesn't count as paid.
Amount takeIntoMonth(TZyQuery& record, Month now, const QString& monthField) {
    const Loan loan(record);
    // The month fields carry no year, so an earlier year must not write into them once a later one
    // is recorded.
    if (loan.last.year > now.year) return {};
    const Amount replaced = amountOrZero(record.text(monthField));
    // If 200 in this field completed the loan, nothing is left, but the 200 to be replaced is open
    // again and a second run can take it. A value from an earlier year is not given back.
    const Amount open = loan.total - loan.paid + (loan.last.year == now.year ? replaced : Amount());
    if (open <= Amount()) return {};

    const Amount taken = std::min(plannedInstalment(record, loan, now), open);
    // The loop still reads the field's old value, and this start swaps it for the new one: with
    // 200 and 200 stored and the second becoming 150, -50 + 400 = 350.
    Amount paid = taken - replaced;
    for (int month = 1; month <= 12; ++month) paid += amountOrZero(record.text(QStringLiteral("V%1").arg(month)));
    record.edit();
    record.setField(monthField, taken.text());
    record.setField(u"MonVam", (-paid).text());
    record.setField(u"StartMonths", QString::number(now.month));
    store(record, loan, now, paid);
    return taken;
}

}  // namespace

void takeInstalments(GridTable& table, int lastRow, const QString& parameters, const LoanRule& rule, bool stores) {
    const Items names = itemsOf(parameters, u","), keyNames = itemsOf(names[2], u":");
    const Column year = Column::byName(table, names[0]), month = Column::byName(table, names[1]);
    // "A:B" looks for loans whose field A equals column B; a single name serves for both.
    const Column key = Column::byName(table, keyNames.value(1, keyNames[0])), sum = Column::byName(table, names[3]);
    const Column sheetMonth = Column::byField(table, u"ActiveMonth");
    std::vector<Amount> sums;

    // Opened before the first loan is read and held over all rows, so that a failure halfway
    // leaves no row's loans changed.
    sqlserver::Transaction transaction(DmHesab().connection());
    RecordsByKey loans(QStringLiteral("Select * From Vam"), keyNames[0]);
    for (int row = 1; row <= lastRow; ++row) {
        const Month now{CleanTextToInt64(year.text(row)), CleanTextToInt64(month.text(row))};
        const qint64 place = sheetMonth.exists() ? CleanTextToInt64(sheetMonth.text(row)) : now.month;
        // Added before the check for an empty key, so that row r always finds its sum at r - 1.
        // The reference holds only until the next row adds its own.
        Amount& taken = sums.emplace_back(rule.addsToCell ? sum.amount(row) : Amount());
        if (key.text(row).isEmpty()) continue;
        loans.forEach(key.text(row), [&](TZyQuery& record) {
            taken += rule.record == LoanRecord::MonthByMonth
                         ? takeIntoMonth(record, now, QStringLiteral("V%1").arg(place))
                         : takeNext(record, now, rule);
        });
    }
    if (stores) transaction.commit();
    const int decimals = numberFormat().roundSanad;
    for (int row = 1; row <= lastRow; ++row) sum.set(row, sums[size_t(row - 1)].rounded(decimals).text());
}

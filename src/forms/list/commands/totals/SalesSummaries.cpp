// Totals of each item's or account's run of rows, written into its first row. That row is tagged 1 when there is
// something to show and 0 otherwise, so that a later step can drop the rest.
#include "forms/list/engines/Figures.h"
#include "toolkit/values/AmountRules.h"

namespace {

// The callback writes its figures into the run's first row and tells whether it did; the answer
// becomes that row's Tag. Only first rows are tagged here, so the other rows keep the Tag they
// came with.
template <class Summarise>
void summariseRuns(GridTable& rows, QStringView key, Summarise hasSummary) {
    const Column tag = Column::byField(rows, u"Tag");
    for (const RowRun run : rowRuns({Column::byField(rows, key)}, dataRowCount(rows)))
        tag.set(run.first, hasSummary(run) ? oneText : zeroText);
}

// Kinds are matched to columns by their place in the parameter. Quantities of 10, 2, 5 and 3 fill
// R1 to R4 and give R5 = 8.
void sumQuantitiesByKind(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const QStringList kinds{items[0].trimmed(), items[1].trimmed(), items[2].trimmed(), items[3].trimmed()};
    const Column kind = Column::byField(rows, u"AType"), count = Column::byField(rows, u"FCount");
    const std::vector<Column> targets = joinedFields(rows, "R1-R2-R3-R4-R5");
    summariseRuns(rows, u"MaterialCode", [&](RowRun run) {
        // The fifth place is filled at the end; `kinds` has four entries, so no row adds to it
        // directly.
        std::array<Amount, 5> sums;
        for (int row = run.first; row <= run.last; ++row)
            if (const qsizetype at = kinds.indexOf(kind.text(row)); at >= 0) sums[size_t(at)] += count.amount(row);
        // The first two kinds decide. An item that has just the other two gets Tag 0, and no
        // figure is written for it.
        if (sums[0].isZero() && sums[1].isZero()) return false;
        sums[4] = sums[2] + sums[3];
        for (size_t at = 0; at < sums.size(); ++at) targets[at].set(run.first, roundedText(sums[at]));
        return true;
    });
}

void netSalesAndReturns(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const auto column = [&](QStringView name) { return Column::byField(rows, name); };
    const QString sale = items[0].trimmed(), saleReturn = items[1].trimmed();
    const Column kind = column(u"AType"), count = column(u"FCount"), returnCount = column(items[2]);
    // Item 5, the difference column, is left out here because it is worked out from the first two
    // nets and not summed from rows.
    const std::array amounts{column(items[3]), column(items[4]), column(items[6])};
    const Column difference = column(items[5]);
    summariseRuns(rows, u"MaterialCode", [&](RowRun run) {
        Amount sold, returned;
        std::array<Amount, 3> nets;
        for (int row = run.first; row <= run.last; ++row) {
            const bool isSale = kind.text(row) == sale;
            // A sale is counted by FCount, a return by the column named for it. If both kinds were
            // the same, the row would count as a sale.
            if (!isSale && kind.text(row) != saleReturn) continue;
            (isSale ? sold : returned) += (isSale ? count : returnCount).amount(row);
            for (size_t at = 0; at < nets.size(); ++at)
                nets[at] += isSale ? amounts[at].amount(row) : -amounts[at].amount(row);
        }
        // Quantities decide: an item with amounts but no quantity gets Tag 0 and no figures.
        if (sold.isZero() && returned.isZero()) return false;
        column(u"R1").set(run.first, roundedText(sold));
        column(u"R2").set(run.first, roundedText(returned));
        amounts[0].set(run.first, roundedText(nets[0]));
        amounts[1].set(run.first, roundedText(nets[1]));
        // Reads back the two cells just written, so the difference agrees with the rounded figures
        // and has to come after them.
        difference.set(run.first, roundedText(amounts[0].amount(run.first) - amounts[1].amount(run.first)));
        amounts[2].set(run.first, roundedText(nets[2]));
        return true;
    });
}

void markDebtors(ListCall& call) {
    TRamTable& rows = call.memory();
    const auto column = [&](QStringView name) { return Column::byField(rows, name); };
    const Column debit = column(u"Bedehkar"), credit = column(u"Bestankar"), date = column(u"SanadDate");
    summariseRuns(rows, u"SubjectCode", [&](RowRun run) {
        const Amount owed = sumOfRun(debit, run) - sumOfRun(credit, run);
        // Debit 900 and credit 600 leave 300 owed. An account that is settled or in credit gets
        // Tag 0.
        if (owed <= Amount()) return false;
        // Dates are compared as text, so the greatest is the latest as long as year, month and day
        // follow in this order at fixed width.
        QString last;
        for (int row = run.first; row <= run.last; ++row) last = std::max(last, date.text(row));
        column(u"BedRes").set(run.first, wholeText(owed));
        column(u"DateBed").set(run.first, last);
        column(u"SenBed").set(run.first, daysSince(last));
        return true;
    });
}

void showBalanceOfRows(ListCall& call) {
    static constexpr Phrase debtor{u"مانده حساب: %1 بدهکار", u"Acc. Balance: %1 Debtor", u"رصيد الحساب: %1 مدين"},
        creditor{u"مانده حساب: %1 بستانکار", u"Acc. Balance: %1 Creditor", u"رصيد الحساب: %1 دائن"};
    constexpr int languageWithoutWords = 5;
    TRamTable& rows = call.memory();
    const auto [debit, credit] = fieldsOf<2>(rows, commaItems(call.p1));
    const Column notSummed = Column::byField(rows, u"NotSum");
    Amount balance;
    for (const int row : rows.dataRows())
        if (notSummed.text(row).isEmpty()) balance += debit.amount(row) - credit.amount(row);
    // In this language LblTed keeps the text it had.
    if (session().CurrentLanguageId == languageWithoutWords) return;
    // Debit 200 and credit 500 show 300 as creditor: the word takes the place of the sign. A
    // balance of 0 is worded as debtor.
    call.state.LblTed =
        (balance < Amount() ? creditor : debtor).text().arg(moneyOnScreen(FormatThousands(magnitude(balance).text())));
}

}  // namespace

extern const Commands listSalesSummaryCommands = {
    {"KalaBargasht", In::PlainLists, "kind, kind, kind, kind",
     "Sums each item's quantities of four kinds into R1 to R4, and the last two into R5", sumQuantitiesByKind},
    {"SarJameForoosh", In::PlainLists,
     "sale kind, return kind, returned quantity column, amount column, amount column, difference column, amount column",
     "Writes each item's sold and returned quantities into R1 and R2, and nets its amounts", netSalesAndReturns},
    {"BedVizitor", In::PlainLists, "", "Writes what each debtor owes, his last date and the days since", markDebtors},
    {"ShowMondehReal", In::PlainLists, "debit column, credit column",
     "Shows the balance of the summed rows below the list", showBalanceOfRows},
};

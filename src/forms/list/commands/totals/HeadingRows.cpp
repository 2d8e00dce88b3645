// A heading above the rows of one account, with their sums.
#include "actions/Command.h"
#include "actions/engines/rows/RowRuns.h"
#include "actions/engines/rows/Sides.h"
#include "forms/list/ListRows.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"

namespace {

// A run begins at its first marked row.
void headMarkedRuns(ListCall& call) {
    static constexpr Phrase asBelow{u"مطابق شرح سند", u"As the voucher says", u"حسب بيان القيد"};
    TRamTable& rows = call.memory();
    const auto column = [&](QStringView name) { return Column::byField(rows, name); };
    const Items names = commaItems(call.p1);
    const Column mark = column(names[0]), key = column(names[1]), amount = column(names[2]);
    const Column debit = column(u"Bedehkar"), credit = column(u"Bestankar"), note = column(u"DocNote");
    NewRows headings(rows, call.grid());
    // Neighbouring rows with the same key form a run. The loop's copy is trimmed from above until
    // its first row has a mark, so rows above that mark stay out of the sum, while unmarked rows
    // below it still count.
    for (RowRun run : rowRuns({key}, dataRowCount(rows))) {
        while (run.size() > 0 && mark.text(run.first).isEmpty()) ++run.first;
        // No row of the run is marked, so the trimming has used it up and it gets no heading.
        if (run.size() == 0) continue;
        // Debit 500 and credit 700 net to -200 and show as 200: the amount itself doesn't tell its
        // side.
        const Amount net = sumOfRun(debit, run) - sumOfRun(credit, run);
        const int heading = headings.before(run.first);
        key.set(heading, key.text(run.first));
        amount.set(heading, roundedText(magnitude(net)));
        note.set(heading, asBelow);
    }
    // The loop works with row numbers found before the first heading, so the headings are put into
    // place after the last run.
    headings.place();
}

// A row that stands alone gets a heading only for the sake of its detail account.
void moveAccountsIntoHeadings(ListCall& call) {
    TRamTable& rows = call.memory();
    const auto column = [&](const QString& name) { return Column::byField(rows, name); };
    const Column code = column(call.p1.trimmed() + "Code"), name = column(call.p1.trimmed() + "Name");
    const Column detail = column("SubjectFreeCode"), secondDetail = column("SubjectFree2Code");
    const Column debit = column("SumBed"), credit = column("SumBes"), notSummed = column("NotSum");
    NewRows headings(rows, call.grid());
    for (const RowRun run : rowRuns({code}, dataRowCount(rows))) {
        if (run.size() == 1 && detail.text(run.first).isEmpty() && secondDetail.text(run.first).isEmpty()) continue;
        const int heading = headings.before(run.first);
        for (const Column& sum : {debit, credit}) sum.set(heading, roundedText(sumOfRun(sum, run)));
        // showBalanceOfRows adds up rows whose NotSum is empty, so this mark keeps the heading's
        // sums from being counted beside the rows they come from.
        notSummed.set(heading, notSummedMark.toString());
        // The text is copied up before the inner loop blanks it, because the first row of the run
        // is blanked as well.
        for (const Column& moved : {code, name}) {
            moved.set(heading, moved.text(run.first));
            for (int row = run.first; row <= run.last; ++row) moved.set(row, {});
        }
    }
    headings.place();
}

}  // namespace

extern const Commands listHeadingRowCommands = {
    {"InsertMoein", In::PlainLists, "mark column, key column, amount column",
     "Puts a row with their balance above marked rows of one key", headMarkedRuns},
    {"DelSubject", In::PlainLists, "start of the names of the code and name columns",
     "Moves code and name of an account's rows into a heading with their sums", moveAccountsIntoHeadings},
};

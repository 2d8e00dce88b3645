// Merges lines of a statement, or cancels them against each other. Merged lines are dropped, with all rows that had Tag
// 1 before.
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/RowRuns.h"
#include "actions/engines/rows/Sides.h"
#include "forms/list/engines/RowWalk.h"
#include "toolkit/values/AmountRules.h"

namespace {

const QString handledKind = QStringLiteral("957");  // later steps pass such a line over

// All steps here mark rows in going while they walk and remove them in one go with drop. Until
// then no row number shifts, so last, runs and collected cheque rows stay valid.
struct StatementLines {
    explicit StatementLines(const ListCall& call) : rows(call.memory()) {}

    // Has to be declared ahead of the fields below, whose initialisers read it in order of
    // declaration.
    TRamTable& rows;
    const int last = rows.rowCount() - 1;
    const Column kind = column(u"AType"), subKind = column(u"SType"), order = column(u"Order"),
                 debit = column(u"Bedehkar"), credit = column(u"Bestankar");
    QSet<int> going;

    Column column(QStringView name) const { return Column::byField(rows, name); }
    bool is(int row, QStringView ofKind, QStringView ofSubKind) const {
        return kind.text(row) == ofKind && subKind.text(row) == ofSubKind;
    }
    void dateByVoucher(int row) const { column(u"F33").set(row, column(u"SanadDate").text(row)); }

    // Starts at row and grows downwards while the next row agrees with it in type, key and
    // SanadYear. If rows 4 to 6 agree and row 7 has another key, the call for row 4 gives 4 to 6.
    // Just neighbours count: a line of the same document further down starts a run of its own. The
    // limit is tested first, so no text is read past the last row.
    RowRun documentAt(int row, const Column& type, const Column& key) const {
        const Column year = column(u"SanadYear");
        RowRun run{row, row};
        const auto repeats = [&](const Column& part) { return part.text(run.last + 1) == part.text(row); };
        while (run.last < last && repeats(type) && repeats(key) && repeats(year)) ++run.last;
        return run;
    }

    // Has to be the last step of a command, since going holds row numbers from before the removal.
    void drop() const {
        const Column tag = column(u"Tag");
        keepRows(rows, [&](int row) { return !going.contains(row) && tag.text(row) != u"1"; });
    }
};

// Lines by which cheques came in or were issued. Each line is answered only once, since a cheque that came twice also
// goes back twice.
class ChequeLines {
public:
    ChequeLines(const StatementLines& lines, QStringView kind, QStringView subKind, const QString& identity)
        : m_identity(joinedFields(lines.rows, identity)) {
        // Collects the rows from top to bottom, so each key lists its lines in table order.
        for (int row = 1; row <= lines.last; ++row)
            if (lines.is(row, kind, subKind)) m_lines[keyOf(row)] << row;
    }
    // The earliest line goes out first and is forgotten. If rows 3 and 8 hold the same cheque, the
    // first return gets 3, the second 8 and a third 0. Row 0 is not collected, which leaves 0 free
    // to mean none.
    int takeSameAs(int row) {  // 0: none
        QList<int>& lines = m_lines[keyOf(row)];
        return lines.isEmpty() ? 0 : lines.takeFirst();
    }

private:
    // The key is a list and not one joined text, so that "1", "23" and "12", "3" remain different.
    QStringList keyOf(int row) const {
        QStringList key;
        for (const Column& part : m_identity) key << part.text(row);
        return key;
    }

    std::vector<Column> m_identity;
    QHash<QStringList, QList<int>> m_lines;
};

struct MergeRule {
    bool datesDocuments = false;  // an empty F33 takes the voucher's date
    // a call for AType 9 then nets the lines of kind 11 as well
    bool purchasesWithSales = false;
};

// The first row of the run stands for the whole document and the others are marked to go. The net
// is worked out before the first row is overwritten: debits of 500 and credits of 200 hand 300 to
// setSides.
void mergeRun(StatementLines& lines, RowRun run, const MergeRule& rule) {
    lines.order.set(run.first, zeroText);
    // Comes before the exit for single rows, so that a document of one line gets its date too.
    if (rule.datesDocuments && CleanTextToReal(lines.column(u"F33").text(run.first)) == 0)
        lines.dateByVoucher(run.first);
    if (run.size() == 1) return;
    setSides(lines.debit, lines.credit, run.first, sumOfRun(lines.debit, run) - sumOfRun(lines.credit, run));
    for (int row = run.first + 1; row <= run.last; ++row) lines.going << row;
}

void mergeDocuments(ListCall& call, const MergeRule& rule) {
    StatementLines lines(call);
    const Column type = lines.column(call.p1), key = lines.column(call.p3);
    QStringList merged{call.p2.trimmed()};
    if (rule.purchasesWithSales && call.p1.trimmed() == u"AType" && merged[0] == u"9") merged << "11";
    // Both collections cover the whole table before the walk begins, so a return finds its cheque
    // whether that stands above or below it.
    ChequeLines received(lines, u"1", u"3", "F1-F10-F7-F9-F8-F12"), issued(lines, u"18", u"5", "F10-F8-F12-F4");
    for (int row = 1; row <= lines.last; ++row) {
        ChequeLines* returns = lines.is(row, u"7", u"3") ? &received : lines.is(row, u"7", u"5") ? &issued : nullptr;
        const bool handled = returns || lines.is(row, u"14", u"0");
        // The first line of a merged document gets 1 here and is put back to 0 by mergeRun.
        lines.order.set(row, handled ? "0" : "1");
        if (handled) {
            // Must follow the tests above, which read the old kind. If call.p1 is AType, a 14/0
            // line reads 957 from here on and is not merged below unless call.p2 names that kind.
            lines.kind.set(row, handledKind);
            lines.dateByVoucher(row);
        }
        if (returns) {
            // The return and its cheque go together. A return without a matching cheque stays in
            // the statement under its new kind.
            if (const int other = returns->takeSameAs(row)) lines.going << row << other;
        } else if (merged.contains(type.text(row))) {
            const RowRun run = lines.documentAt(row, type, key);
            mergeRun(lines, run, rule);
            // The loop goes on behind the run, otherwise its second row would start another merge.
            row = run.last;
        }
    }
    lines.drop();
}

// Unlike mergeDocuments, this adds nothing up: the first line of a document keeps its own amounts.
// In a run of kind 9 on rows 3 to 5, with a debit on row 4 alone, row 3 stays, row 4 stays as 957
// and row 5 goes.
void thinDocuments(ListCall& call) {
    StatementLines lines(call);
    const Column type = lines.column(call.p1), key = lines.column(call.p3);
    for (int row = 1; row <= lines.last; ++row) {
        const bool thinned = type.text(row) == call.p2.trimmed();
        lines.order.set(row, thinned ? "0" : "1");
        // This loop moves the outer row, which ends on the last line of the document. The end is
        // fixed beforehand because the type column, which documentAt compares, changes inside. For
        // other lines end equals row and nothing happens.
        for (const int end = thinned ? lines.documentAt(row, type, key).last : row; row < end;) {
            lines.order.set(++row, zeroText);
            if (wholeNumber(type, row) == 9 && !lines.debit.amount(row).isZero())
                type.set(row, handledKind);
            else
                lines.going << row;
        }
    }
    lines.drop();
}

void keepLastOfRuns(ListCall& call) {
    StatementLines lines(call);
    const Column key = lines.column(call.p1);
    // Stops one short of the last row because each row is compared with the next. Keys A, A, B, A
    // lose just the first row, since equal keys further apart are not compared.
    for (int row = 1; row < lines.last; ++row)
        if (key.text(row) == key.text(row + 1)) lines.going << row;
    lines.drop();
}

// The line that closed a year goes, and so does the opening line that repeats it; one that differs keeps the rest.
void foldClosingAndOpening(ListCall& call) {
    StatementLines lines(call);
    const Column entry = lines.column(u"AvalDoreh");
    // Net of the closing line that still waits for its opening line; zero means that none waits. A
    // second closing line replaces the first.
    Amount closed;
    for (int row = 1; row <= lines.last; ++row) {
        if (lines.kind.text(row) != u"14") continue;
        const Amount net = lines.debit.amount(row) - lines.credit.amount(row);
        if (entry.text(row) == u"150") {
            closed = net;
            lines.going << row;
        } else if (entry.text(row) == u"15" && !closed.isZero()) {
            // The exchange empties closed, so one closing line serves a single opening line. With
            // -500 carried and an opening net of 500 the line goes. With 450 the signs differ and
            // it keeps -50, the sum of both lines.
            const Amount carried = std::exchange(closed, {}), rest = carried - net;
            if (net == carried || net == -carried)
                lines.going << row;
            else if ((net < Amount()) != (carried < Amount()))  // the usual case: the balance must stay as it is
                setSides(lines.debit, lines.credit, row, carried + net);
            else
                (rest < Amount() ? lines.credit : lines.debit).set(row, roundedText(magnitude(rest)));
        }
    }
    lines.drop();
}

// A balance sheet in two halves: from the first code that begins with 2, the rows stand beside the first ones.
void moveSecondHalfBeside(ListCall& call) {
    call.setValue(call.p1, call.value(call.p2).trimmed() + u' ' + call.p3.trimmed());
    TRamTable& rows = call.memory();
    const auto [code, text, amount, textBeside, amountBeside] =
        fieldsOf<5>(rows, commaItems("Code,sharh,Mondeh,sharh1,mondeh1"));
    for (int row = 1, moved = 0; row < rows.rowCount(); ++row) {
        // Once the first code with 2 is found, moved is above 0 and every later row moves,
        // whatever its code. With codes 10, 11, 12, 20, 21 rows 4 and 5 land beside rows 1 and 2.
        // As moved doesn't exceed row, no row is overwritten before it is read.
        if (moved == 0 && !code.text(row).startsWith(u'2')) continue;
        textBeside.set(++moved, text.text(row));
        amountBeside.set(moved, amount.text(row));
        text.set(row, {});
        amount.set(row, {});
    }
    // Cuts rows from the end while both texts are empty; in the example above rows 5 and 4 go and
    // row 3 stays. Row 1 stays even if it is empty.
    for (int last = rows.rowCount() - 1; last > 1 && text.text(last).isEmpty() && textBeside.text(last).isEmpty();
         --last)
        rows.setRowCount(last);
}

constexpr const char* documentColumns = "column of the kind; kind; column of the number";

}  // namespace

extern const Commands listMergedLineCommands = {
    {"DelType", In::List, documentColumns,
     "Nets the lines of each document into one, purchases along with sales, and drops cheques that went back",
     with(mergeDocuments, {.datesDocuments = true, .purchasesWithSales = true}), threePacked},
    {"DelType", In::List2, documentColumns, "Nets the lines of each document into one and drops cheques that went back",
     with(mergeDocuments, {}), threePacked},
    {"DelTypeKala", In::PlainLists, documentColumns, "Keeps the first line of each document, and the debits of sales",
     thinDocuments, threePacked},
    {"DeletingLastSale", In::PlainLists, "key column", "Keeps the last of neighbouring rows with one key",
     keepLastOfRuns, twoPacked},
    {"ControlAvalDoreh", In::PlainLists, "",
     "Drops a year's closing line together with the opening line that repeats it", foldClosingAndOpening},
    {"ChangeSotoon", In::List, "value to set; value; text behind it",
     "Moves the rows from the first code of group 2 on into sharh1 and mondeh1 of the first rows",
     moveSecondHalfBeside},
};

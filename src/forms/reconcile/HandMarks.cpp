#include "forms/reconcile/HandMarks.h"

#include "actions/engines/rows/BulkWrite.h"
#include "catalog/OwnQueries.h"
#include "forms/reconcile/Matching.h"
#include "toolkit/values/Texts.h"

#include <ranges>

namespace {

QString lookOf(const std::function<QString(const QString& field)>& text) {
    QStringList look;
    for (const QString& field : itemTexts) look << text(field).trimmed();
    for (const QString& field : itemAmounts) look << amountOrZero(StripSeparators(text(field))).text();
    return look.join(u'\t');
}

Amount amountOf(const std::function<QString(const QString& field)>& text) {
    return amountOrZero(StripSeparators(text("Deposit"))) - amountOrZero(StripSeparators(text("Withdrawal")));
}

QString lookOf(GridTable& rows, int row) {
    return lookOf([&](const QString& field) { return Column::byField(rows, field).text(row); });
}

using Marks = QMultiHash<QString, Amount>;  // amounts of marked rows, by the row's text

// What was marked beside the bank's paper is open again on the days of a sheet: its rows find their lines themselves.
Marks marksByHand(const ReconcileCall& call, KeptSide side, const QString& condition) {
    const QString& account = call.state.period.account;
    const auto& [first, last] = call.state.sheetDays;
    TZyQuery marked = companyRecords(
        sql("Select * From VerifyOpen Where SubjectCode=%s And Side=%n And %c And (SanadDate Not Between %s And %s Or "
            "DateFrom Not In (Select p.DateFrom From VerifyOpen p Where p.SubjectCode=%s And p.Side=%n))",
            account, int(side), condition, first, last, account, int(OnPaper)));
    Marks marks;
    for (; !marked.atEnd(); marked.next()) {
        const auto text = [&](const QString& field) { return marked.text(field); };
        marks.insert(lookOf(text), amountOf(text));
    }
    return marks;
}

// Marks by hand that earlier statements made on days of this statement. They stay the earlier statement's, which may
// open them again when its month is done again.
Marks earlierMarks(const ReconcileCall& call, KeptSide side) {
    const QString& from = call.state.period.from;
    return marksByHand(call, side, sql("DateFrom<%s And SanadDate>=%s", from, from));
}

bool takeFrom(Marks& marks, const QString& look) {
    const auto found = marks.find(look);
    return found != marks.end() && (marks.erase(found), true);
}

bool hasEarlierMark(const ReconcileCall& call, const GridTable& rows, int row) {
    return call.state.matchedBefore.contains({&rows, rows.rowId(row)});
}

// Opens the partner of a row that is gone. If no marked row has the same amount, the row was one of several partners,
// and all rows matched by hand are opened, unless the bank's paper has the partner. Rows that an earlier statement had
// matched stay matched, since their partner may stand in that statement.
void reopenPartner(ReconcileCall& call, GridTable& rows, const Amount& amount) {
    const auto isMatched = [&](GridTable& side, int row) {
        return marksOf(side).text(row) == keptMark && !isMatchedBefore(call, side, row);
    };
    const auto all = std::views::iota(1, rows.rowCount());
    const auto isPartner = [&](int row) { return isMatched(rows, row) && amountIn(rows, row) == amount; };
    if (const auto partner = std::ranges::find_if(all, isPartner); partner != all.end())
        return marksOf(rows).set(*partner, {});
    if (wasOnPaper(call.state.period)) return;
    for (GridTable* side : {&call.ledger, &call.bank})
        for (int row = 1; row < side->rowCount(); ++row)
            if (isMatched(*side, row)) marksOf(*side).set(row, {});
}

}  // namespace

bool isMatchedBefore(const ReconcileCall& call, GridTable& rows, int row) {
    return marksOf(rows).text(row) == keptMark && hasEarlierMark(call, rows, row);
}

bool wasOnPaper(const AccountPeriod& period) {
    return companyQuery().ExecSQL(
               sql("Select Top 1 Id From VerifyOpen Where SubjectCode=%s And DateFrom=%s And Side=%n", period.account,
                   period.from, int(OnPaper))) > 0;
}

Amount amountIn(GridTable& rows, int row) {
    return amountOf([&](const QString& field) { return Column::byField(rows, field).text(row); });
}

LostLines lostLines(const ReconcileCall& call) {
    const AccountPeriod& period = call.state.period;
    // Without a last day, lines of all later days count.
    const QString to = period.to.isEmpty() ? QStringLiteral("9") : period.to;
    Marks ours =
        marksByHand(call, OursByHand, sql("DateFrom<%s And SanadDate Between %s And %s", period.from, period.from, to));
    for (int row = 1; row <= dataRowCount(call.ledger) && !ours.isEmpty(); ++row)
        takeFrom(ours, lookOf(call.ledger, row));
    QList<Amount> theirs = earlierMarks(call, BankByHand).values();
    LostLines lost;
    for (const Amount& amount : std::as_const(ours))
        if (theirs.removeOne(amount))
            lost.inTheseDays << amount;
        else
            lost.before += amount;
    return lost;
}

QList<Amount> takeMarksByHand(ReconcileCall& call, KeptSide side, GridTable& rows, const QList<Amount>& open) {
    Marks own = marksByHand(call, side, sql("DateFrom=%s", call.state.period.from)), earlier = earlierMarks(call, side);
    for (const Amount& amount : open)
        if (const auto partner = std::ranges::find(earlier, amount); partner != earlier.end()) earlier.erase(partner);
    const Column mark = marksOf(rows);
    for (int row = 1; row <= dataRowCount(rows) && !(own.isEmpty() && earlier.isEmpty()); ++row) {
        const QString look = lookOf(rows, row);
        const bool isOwn = takeFrom(own, look);
        if (!isOwn && !takeFrom(earlier, look)) continue;
        if (!isOwn) call.state.matchedBefore.emplace(&rows, rows.rowId(row));
        if (mark.text(row).isEmpty()) markByHand(rows, row, keptMark);
    }
    return own.values();
}

void reopenPartners(ReconcileCall& call, const QList<Amount>& ours, QList<Amount> theirs) {
    for (const Amount& amount : ours)
        if (!theirs.removeOne(amount)) reopenPartner(call, call.bank, amount);
    for (const Amount& amount : std::as_const(theirs)) reopenPartner(call, call.ledger, amount);
}

std::vector<int> ownRowsMarkedByHand(const ReconcileCall& call, GridTable& rows, GridTable& others) {
    std::vector<int> marked = rowsMarkedByHand(call.ledger, rows, others);
    std::erase_if(marked, [&](int row) {  // a row without an amount is the balance brought forward
        return amountIn(rows, row).isZero() || hasEarlierMark(call, rows, row);
    });
    return marked;
}

/*
 * Sums debit and credit before the filter's period and shapes them into rows of named cells.
 * forwardRows tries up to three forms, from the most detailed to the plainest: a row for each
 * currency, one for the filter's currency, and one total. A form that yields nothing hands over to
 * the next. The state gives the field names and the flags that ask for a form, and it receives the
 * sums of the last total that was queried.
 */
#include "forms/entry/engines/ForwardRows.h"

#include "actions/engines/loading/SelectClauses.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

QString sumsOf(const EntryState& state) {
    return sql("Sum(%c) As SumBed, Sum(%c) As SumBes", state.BedField2H, state.BesField2H);
}

TDualList rowOf(const EntryCall& call, const QString& debit, const QString& credit) {
    const EntryState& state = call.state;
    TDualList row;
    row.AddItem(state.BedField2H, debit);
    row.AddItem(state.BesField2H, credit);
    row.AddItem(state.SharhField, state.SharhValue);
    row.AddItem(state.DateField, call.form.filter.FilterStartDate);
    return row;
}

// Nothing when both sums are 0.
std::optional<TDualList> totalRow(const EntryCall& call, const QString& condition) {
    TZyQuery query = call.source();
    query.ExecSQL(sql("Select %c From %c Where %c", sumsOf(call.state), bareTable(call.form.TableName), condition));
    const Amount debit = amountOrZero(query.text(u"SumBed")), credit = amountOrZero(query.text(u"SumBes"));
    call.state.MaxBed = debit.text();
    call.state.MaxBes = credit.text();
    // Each sum is tested, not their difference: 500 against 500 still makes a row, as there were
    // movements to show.
    if (debit.isZero() && credit.isZero()) return {};
    return rowOf(call, debit.text(), credit.text());
}

ForwardRows balancesByCurrency(const EntryCall& call, const QString& before) {
    TZyQuery query = call.source();
    // IsNull puts lines without a currency into one group with those whose currency is empty;
    // otherwise they would form two. The rows come sorted by currency.
    query.ExecSQL(
        sql("Select IsNull(ExchangeName,'') As Currency, %c From Documents Where %c "
            "Group By IsNull(ExchangeName,'') Order By 1",
            sumsOf(call.state), before));
    ForwardRows rows;
    for (; !query.atEnd(); query.next()) {
        const Amount balance = amountOrZero(query.text(u"SumBed")) - amountOrZero(query.text(u"SumBes"));
        // One side is filled, and without a sign: debit 300 and credit 500 give -200, which is
        // shown as 200 in credit. A balance of 0 goes to the debit side.
        rows.push_back(balance < Amount() ? rowOf(call, {}, (-balance).text()) : rowOf(call, balance.text(), {}));
        rows.back().AddItem(QStringLiteral("ExchangeName"), query.text(0));
    }
    return rows;
}

}  // namespace

ForwardRows forwardRows(const EntryCall& call, Currencies currencies) {
    EntryState& state = call.state;
    const FilterAnswer& filter = call.form.filter;
    const QString before = filter.FilterBeforeCondition, currency = filter.FilterExchangeName;
    // This takes away the plain total only; the two currency forms go by flags of their own.
    if (filter.NoBroughtForward) state.Flag2Here = 0;
    // Reset before the early return below, so that the state doesn't keep the sums of an earlier
    // load.
    state.MaxBed = state.MaxBes = QStringLiteral("0");
    // A condition that limits nothing describes no time before the period; summing by it would
    // take in the whole table.
    if (limitsNothing(before)) return {};

    // balancesByCurrency reads Documents by name, so its figures fit no form on another table.
    if (currencies == Currencies::Each && state.Flag2HereAfg2 == 1 &&
        sameName(bareTable(call.form.TableName), u"Documents"))
        if (ForwardRows rows = balancesByCurrency(call, before); !rows.empty()) return rows;
    if (currencies != Currencies::Together && state.Flag2HereAfg == 1) {
        // The brackets keep an Or inside the condition from letting other currencies through.
        if (auto row = totalRow(call, sql("(%c) And (ExchangeName=%u)", before, currency))) {
            row->AddItem(QStringLiteral("ExchangeName"), currency);
            return {*row};
        }
    }
    if (state.Flag2Here == 1)
        if (const auto row = totalRow(call, before)) return {*row};
    return {};
}

// rowOf adds its cells without looking at the field names. Where the state has an empty name, the
// cell is passed over here.
void writeForwardRows(GridTable& table, const ForwardRows& rows) {
    for (size_t index = 0; index < rows.size(); ++index)
        for (const TDualItem& cell : rows[index])
            if (!cell.Name.isEmpty()) table.SetByName(cell.Name, int(index) + 1, cell.Value);
}

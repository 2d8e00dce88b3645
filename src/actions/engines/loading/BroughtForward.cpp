/*
 * Sums up what lies before the filter's period and writes it as rows at the top of a grid. The two
 * read functions fill a BroughtForward from text, forwardRows picks the kind of sum by its flags
 * and returns cells by column name, and writeForwardRows puts them into the grid. Each sum is
 * taken under the filter's condition for the time before the period.
 */
#include "actions/engines/loading/BroughtForward.h"

#include "actions/Parameters.h"
#include "actions/engines/loading/LoadWords.h"
#include "actions/engines/loading/SelectClauses.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int moneySums = 1, goodsSums = 2;

struct Figure {
    QString column, text = {};
};

// Sums that a load brings forward. A row whose sums are all 0 isn't written.
struct Sums {
    const BroughtForward& forward;
    const TFormInfo& form;
    const ForwardRule& rule;

    TZyQuery read(const QString& fields, QStringList conditions) const {
        conditions << form.filter.FilterBeforeCondition << rule.narrowedBy;
        TZyQuery query = sourceQuery(form);
        query.ExecSQL(sql("Select %c From %c%c", fields, bareTable(form.TableName), whereOfAll(conditions)));
        return query;
    }

    TDualList rowOf(const std::vector<Figure>& figures) const {
        TDualList row;
        for (const Figure& figure : figures) row.AddItem(figure.column, figure.text);
        row.AddItem(forward.SharhField, forward.SharhValue);
        row.AddItem(forward.DateField, form.filter.FilterStartDate);
        if (rule.tagged) row.AddItem(QStringLiteral("Tag"), broughtForwardTag.toString());
        return row;
    }

    QString moneyFields() const {
        return sql("Sum(%c) As SumBed, Sum(%c) As SumBes", forward.BedField2H, forward.BesField2H);
    }

    ForwardRows money(const QStringList& conditions) const {
        const TZyQuery sums = read(moneyFields(), conditions);
        const Amount debit = amountOrZero(sums.text(u"SumBed")), credit = amountOrZero(sums.text(u"SumBes"));
        if (debit.isZero() && credit.isZero()) return {};
        return {rowOf({{forward.BedField2H, debit.text()}, {forward.BesField2H, credit.text()}})};
    }

    ForwardRows moneyOfCurrency(const QString& currency) const {
        ForwardRows rows = money({sql("ExchangeName=%u", currency)});
        for (TDualList& row : rows) row.AddItem(QStringLiteral("ExchangeName"), currency);
        return rows;
    }

    ForwardRows balanceOfEachCurrency() const {
        TZyQuery query = sourceQuery(form);
        // IsNull puts rows without a currency into one group with those whose currency is an empty
        // text.
        query.ExecSQL(
            sql("Select IsNull(ExchangeName,'') As Currency, %c From Documents Where %c "
                "Group By IsNull(ExchangeName,'') Order By 1",
                moneyFields(), form.filter.FilterBeforeCondition));
        ForwardRows rows;
        for (; !query.atEnd(); query.next()) {
            // Only the difference is shown, on its own side: debit 300 and credit 500 give -200,
            // so the credit column gets 200 and the debit column stays empty.
            const Amount balance = amountOrZero(query.text(u"SumBed")) - amountOrZero(query.text(u"SumBes"));
            const bool owes = balance < Amount();
            rows.push_back(rowOf({{forward.BedField2H, owes ? QString() : balance.text()},
                                  {forward.BesField2H, owes ? (-balance).text() : QString()},
                                  {"ExchangeName", query.text(0)}}));
        }
        return rows;
    }

    // Two queries sum the same fields, one over incoming and one over outgoing rows. The figures
    // stand in the order of the fields, so one index ties both sums to their column: 10 in and 4
    // out leave 6.
    ForwardRows goods() const {
        QStringList fields{sql("Sum(%c) As Sum0", forward.BedField2H), sql("Sum(%c) As Sum1", forward.BesField2H)};
        if (!forward.TedField3H.isEmpty()) fields << sql("Sum(%c) As Sum2", forward.BedField3H);
        const TZyQuery in = read(fields.join(u','), {forward.SelectThen1}),
                       out = read(fields.join(u','), {forward.SelectThen2});
        std::vector<Figure> figures{{forward.TedField2H}, {forward.FiField2H}, {forward.TedField3H}};
        for (int index = 0; index < fields.size(); ++index) {
            const Amount left = amountOrZero(in.text(index)) - amountOrZero(out.text(index));
            figures[size_t(index)].text = FormatRoundNumber(WithDecimals, left.toDouble());
        }
        if (amountOrZero(figures[0].text).isZero() && amountOrZero(figures[1].text).isZero()) return {};
        // A third difference of 0 is dropped. Without TedField3H its text is empty, so it stays in
        // the row, but its column name is empty too and writeForwardRows passes over it.
        if (figures[2].text == u"0") figures.pop_back();
        return {rowOf(figures)};
    }
};

}  // namespace

void readForwardNote(const QString& item, BroughtForward& forward) {
    const Items parts = itemsOf(item, u":");
    forward.SharhField = parts[0];
    forward.SharhValue = noteInLanguage(parts[1]);
}

void readForwardItems(const QString& text, BroughtForward& forward) {
    const Items items = commaItems(text);
    // "Bed,Bes,Sharh:Opening,Day" sums Bed and Bes, puts the note into Sharh and the period's
    // first day into Day; with three items no date is written.
    readForwardNote(items[2], forward);
    forward.BedField2H = items[0].trimmed();
    forward.BesField2H = items[1].trimmed();
    forward.DateField = items.size() == 4 ? items[3].trimmed() : QString();
}

ForwardRows forwardRows(BroughtForward& forward, const TFormInfo& form, const ForwardRule& rule) {
    const FilterAnswer& filter = form.filter;
    // This changes the caller's state, so it outlasts the call.
    if (filter.NoBroughtForward) forward.Flag2Here = 0;
    // Without a limiting condition there is no time before the period, and the sums would take in
    // the loaded rows themselves.
    if (limitsNothing(filter.FilterBeforeCondition)) return {};

    const Sums sums{forward, form, rule};
    ForwardRows rows;
    // The steps go from the finest sum to the coarsest; one that yields no row lets the next one
    // try, if its flag is set.
    if (rule.currencies == Currencies::Each && forward.Flag2HereAfg2 == 1 &&
        sameName(bareTable(form.TableName), u"Documents"))
        rows = sums.balanceOfEachCurrency();
    if (rows.empty() && rule.currencies != Currencies::Together && forward.Flag2HereAfg == 1)
        rows = sums.moneyOfCurrency(filter.FilterExchangeName);
    if (rows.empty() && forward.Flag2Here == moneySums) rows = sums.money({});
    if (rows.empty() && forward.Flag2Here == goodsSums) rows = sums.goods();
    return rows;
}

int writeForwardRows(GridTable& table, const ForwardRows& rows) {
    int row = 0;
    for (const TDualList& cells : rows) {
        // Writing starts at row 1. With a rowCount of 2 the last row is 1, so a second record
        // makes the table grow to 3.
        if (++row == table.rowCount()) table.setRowCount(row + 1);
        // The row may hold cells and a state from before, which would otherwise stay in the
        // columns that aren't set below.
        table.ClearAll(row);
        table.setRowState(row, {});
        for (const TDualItem& cell : cells)
            if (!cell.Name.isEmpty()) table.SetByName(cell.Name, row, cell.Value);
    }
    return row;
}

// The row before a list's first one: what the rows before the filter's period add up to.
#include "actions/engines/loading/SelectClauses.h"
#include "forms/list/ListRows.h"
#include "forms/list/engines/ListLoaders.h"
#include "session/Session.h"
#include "toolkit/values/Amount.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

// Flag2Here below 1 means no row, exactly 1 sums money, and a greater value sums goods.
constexpr int moneySums = 1;

// Sum over no records is NULL in SQL, so an empty text is turned into "0" before it is compared or
// written.
QString orZero(const QString& sum) {
    return sum.isEmpty() ? QStringLiteral("0") : sum;
}

// Takes the first ExchangeName comparison in the condition: from [ExchangeName]=N'O''Neil' it
// returns O'Neil. Without a match the result is empty.
QString currencyOf(const QString& condition) {
    static const QRegularExpression named(R"(\[?ExchangeName\]?\s*=\s*N?'((?:[^']|'')*)')",
                                          QRegularExpression::CaseInsensitiveOption);
    return named.match(condition).captured(1).replace(QLatin1String("''"), QLatin1String("'"));
}

// Takes its conditions by value, since it may add the currency to its own copy.
void sumMoney(const ListCall& call, QStringList before) {
    ListState& state = call.state;
    if (state.Flag2HereAfg == 1 && state.RDataBreak)
        before << sql("ExchangeName=%u", currencyOf(state.SqlCommandFilter));
    TZyQuery query = sourceQuery(call.form);
    query.ExecSQL(sql("Select Sum(%c) As SumBed, Sum(%c) As SumBes From %c%c", state.BedField2H, state.BesField2H,
                      call.form.TableName, whereOfAll(before)));
    state.MaxBed = orZero(query.text(0));
    state.MaxBes = orZero(query.text(1));
}

// Reads the same sums twice, once under SelectThen1 and once under SelectThen2, and keeps the
// first minus the second for each column. 50 in and 20 out leave 30.
void sumGoods(const ListCall& call, const QStringList& before) {
    ListState& state = call.state;
    QStringList columns{state.BedField2H, state.BesField2H};
    if (!state.TedField3H.isEmpty()) columns << state.BedField3H;
    QStringList sums;
    // The size before the append numbers the aliases Sum0, Sum1 and Sum2. Results are read by
    // position, so both queries must keep this column order.
    for (const QString& column : columns) sums << sql("Sum(%c) As Sum%n", column, sums.size());
    const auto read = [&](const QString& kind) {
        TZyQuery query = sourceQuery(call.form);
        query.ExecSQL(
            sql("Select %c From %c%c", sums.join(u','), call.form.TableName, whereOfAll(before + QStringList{kind})));
        return query;
    };
    const TZyQuery in = read(state.SelectThen1), out = read(state.SelectThen2);
    // Same order as the columns above, which are two or three, so the index stays within these
    // three targets.
    const std::array results{&state.MaxBed, &state.MaxBes, &state.MaxBed2};
    for (int index = 0; index < columns.size(); ++index) {
        // The subtraction is done in Amount; only the difference becomes a double, for formatting.
        const Amount left = Amount(in.rows().number(0, index)) - Amount(out.rows().number(0, index));
        *results[size_t(index)] = FormatRoundNumber(WithDecimals, left.toDouble());
    }
}

}  // namespace

// Answers whether row 1 was written. NoBroughtForward also sets Flag2Here to 0 in the shared
// state, and that outlasts this call.
bool writeBroughtForward(const ListCall& call, GridTable& rows) {
    ListState& state = call.state;
    FilterAnswer& filter = call.form.filter;
    if (filter.NoBroughtForward) state.Flag2Here = 0;
    if (state.Flag2Here < moneySums) return false;
    // Reset before the early returns, so that no sums of an earlier run remain. Money mode never
    // sets MaxBed2, which therefore has to start as "0".
    state.MaxBed = state.MaxBes = state.MaxBed2 = QStringLiteral("0");
    if (limitsNothing(filter.FilterBeforeCondition)) return filter.FilterBeforeCondition.clear(), false;

    // What the script leaves out of the list mustn't come in by this row.
    const QStringList before{filter.FilterBeforeCondition, state.ownCondition, state.SqlCommandFilterP};
    const bool money = state.Flag2Here == moneySums;
    money ? sumMoney(call, before) : sumGoods(call, before);
    if (CleanTextToReal(state.MaxBed) == 0 && CleanTextToReal(state.MaxBes) == 0) return false;

    // A list may leave some of these field names blank; those values are skipped.
    const auto write = [&](const QString& column, const QString& text) {
        if (!column.trimmed().isEmpty()) rows.SetByName(column.trimmed(), 1, text);
    };
    rows.ClearAll(1);
    rows.setRowState(1, {});
    // The same two results go into different columns: money into the fields it was summed from,
    // goods into TedField2H and FiField2H.
    write(money ? state.BedField2H : state.TedField2H, state.MaxBed);
    write(money ? state.BesField2H : state.FiField2H, state.MaxBes);
    if (state.MaxBed2 != u"0") write(state.TedField3H, state.MaxBed2);
    write(state.SharhField, state.SharhValue);
    write(QStringLiteral("Tag"), broughtForwardTag.toString());
    write(state.DateField, filter.FilterStartDate);
    return true;
}

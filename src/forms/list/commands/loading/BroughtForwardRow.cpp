// The row that brings forward what lies before the period. These commands only tell the next load what to sum up.
#include "actions/Command.h"
#include "forms/list/ListCall.h"

#include <QRegularExpression>

namespace {

// Splits "column:field" at the colon. Both targets are overwritten each time, so a name that an
// earlier command left in the state doesn't linger.
void readPair(const QString& text, QString& first, QString& second) {
    const Items parts = itemsOf(text, u":");
    first = parts[0];
    second = parts[1];
}

struct AmountRule {
    bool byCurrency = false;  // a filter on one currency narrows the sums to it
};

void bringAmountsForward(ListCall& call, const AmountRule& rule) {
    static const QRegularExpression namesCurrency(QStringLiteral(R"(\bExchangeName\]?\s*=)"),
                                                  QRegularExpression::CaseInsensitiveOption);
    ListState& state = call.state;
    readForwardItems(call.p1, state);
    state.Flag2Here = 1;
    // The filter is read while this command runs, so a filter that is set afterwards doesn't
    // change the flag. Only an equality counts: "[ExchangeName] = 2" matches, while "ExchangeName
    // Like" and "ExchangeName<>" don't.
    state.Flag2HereAfg = rule.byCurrency && state.SqlCommandFilter.contains(namesCurrency);
}

// "AType:11;14" is (AType=14) OR (AType=11).
QString anyOfValues(const QString& fieldAndValues) {
    const Items parts = itemsOf(fieldAndValues, u":");
    QString condition;
    for (const QString& value : itemsOf(parts[1], u";")) {
        const QString equal = parts[0] + u'=' + value;
        // Each new value goes in front of the whole condition so far. A single value stays without
        // brackets; with "AType:11;14;16" the third round gives (AType=16) OR ((AType=14) OR
        // (AType=11)).
        condition = condition.isEmpty() ? equal : QStringLiteral("(%1) OR (%2)").arg(equal, condition);
    }
    return condition;
}

void bringGoodsForward(ListCall& call) {
    const Items items = commaItems(call.p1), quantities = itemsOf(items[2], u"^");
    ListState& state = call.state;
    readForwardNote(items[4], state);
    state.SelectThen1 = anyOfValues(items[0]);
    state.SelectThen2 = anyOfValues(items[1]);
    readPair(quantities[0], state.TedField2H, state.BedField2H);
    // With "In:FCount^InK:FCountK" the first pair fills TedField2H and BedField2H, the second
    // TedField3H and BedField3H. Without a second pair, the lone colon empties the latter two, so
    // that those of an earlier command don't stay.
    readPair(quantities.value(1, QStringLiteral(":")), state.TedField3H, state.BedField3H);
    readPair(items[3], state.FiField2H, state.BesField2H);
    state.Flag2Here = 2;
    // bringAmountsForward may have set this on the same state before; stock isn't narrowed by a
    // currency.
    state.Flag2HereAfg = 0;
}

}  // namespace

extern const Commands listBalanceCommands = {
    {"ToHere", In::List, forwardItems,
     "The next load starts with the sums from before the period, in the filter's currency",
     with(bringAmountsForward, {.byCurrency = true})},
    {"ToHere", In::List2 | In::TabbedList, forwardItems, "The next load starts with the sums from before the period",
     with(bringAmountsForward, {})},
    {"ToHereAnbar", In::Lists,
     "field:incoming kinds, field:outgoing kinds, column:quantity field[^column:field], column:value field, note "
     "column:note[|English|Arabic]",
     "The next load starts with the stock from before the period", bringGoodsForward},
};

// Balances of rows: each on its side, running from row to row, and brought forward from before the period. The last
// kind only tells the next load what to sum up.
#include "actions/Command.h"
#include "actions/engines/Sides.h"
#include "forms/list/ListRows.h"
#include "session/Texts.h"

#include <QRegularExpression>

namespace {

struct NetRule {
    bool onShow = false;           // else in the memory table
    bool secondPairAlone = false;  // runs also in a list that has only BesRest2
};

// Takes debit less credit of each row and lets setSides() place it: debit 100 and credit 130 hand
// over -30. A list without the result columns is left untouched.
void putNetOnItsSide(ListCall& call, const NetRule& rule) {
    GridTable& rows = rule.onShow ? call.grid() : call.memory();
    const auto column = [&](const QString& name) { return Column::byName(rows, name); };
    // One column of the first pair is enough. BesRest2 alone counts only under secondPairAlone,
    // and BedRest2 alone never does.
    if (!column("BedRest").exists() && !column("BesRest").exists() &&
        !(rule.secondPairAlone && column("BesRest2").exists()))
        return;
    const Items names = commaItems(call.p1);
    // "Debit^,Credit" reads the columns Debit and Credit but writes to BedRest2 and BesRest2; the
    // mark is cut off before the column is looked up.
    const QString pair = names[0].contains(u'^') ? QStringLiteral("2") : QString();
    const Column debit = column(names[0].section(u'^', 0, 0)), credit = column(names[1]);
    const Column debitSide = column("BedRest" + pair), creditSide = column("BesRest" + pair);
    // Needs its name: an unnamed object would end at once instead of lasting through the loop.
    const BulkWrite writing(rows);
    for (int row = 1, last = dataRows(rows); row <= last; ++row)
        setSides(debitSide, creditSide, row, debit.amount(row) - credit.amount(row));
}

void runBalanceOnShow(ListCall& call) {
    const Items names = commaItems(call.p1);
    const auto column = [&](int item) { return Column::byName(call.grid(), names[item]); };
    RunningBalance columns{column(0), column(1), column(2), column(3)};
    // With "-" a first row of debit 100 and credit 30 counts as -70. The side column is dropped
    // too, since "-" is no column's name; an empty fourth item drops it without the swap.
    if (names[3] == u"-") std::swap(columns.debit, columns.credit);
    if (names[3] == u"-" || names[3].isEmpty()) columns.side.reset();
    const BulkWrite writing(call.grid());
    writeRunningBalance(columns, dataRows(call.grid()));
}

void readPair(const QString& text, QString& first, QString& second) {
    const Items parts = itemsOf(text, u":");
    first = parts[0];
    second = parts[1];
}

// "column:note[|English|Arabic]", or with the note in three languages, "column:Persian|English|Arabic".
void readNote(const QString& text, ListState& state) {
    readPair(text, state.SharhField, state.SharhValue);
    const Items notes = itemsOf(state.SharhValue, u"|");
    // With any other number of parts the note stays as readPair() left it.
    if (notes.size() != 3) return;
    // Phrase is given plain pointers, so these strings must outlive it until its text has been
    // taken into SharhValue.
    const std::u16string persian = notes[0].toStdU16String(), english = notes[1].toStdU16String(),
                         arabic = notes[2].toStdU16String();
    state.SharhValue = Phrase{persian.c_str(), english.c_str(), arabic.c_str()};
}

struct ForwardRule {
    bool byCurrency = false;  // a filter on one currency narrows the sums to it
};

// Sums up nothing itself, but leaves fields, note and flags in the list's state for the next load.
// All of them are set on every call, so nothing remains from an earlier one.
void bringAmountsForward(ListCall& call, const ForwardRule& rule) {
    // Finds "ExchangeName =" and "[ExchangeName]=", but not "ExchangeName<>" or a longer name that
    // merely ends so. Static, so that the pattern is built only once.
    static const QRegularExpression namesCurrency(QStringLiteral(R"(\bExchangeName\]?\s*=)"),
                                                  QRegularExpression::CaseInsensitiveOption);
    const Items items = commaItems(call.p1);
    ListState& state = call.state;
    readNote(items[2], state);
    state.BedField2H = items[0];
    state.BesField2H = items[1];
    // The date column is optional; leaving it out empties the field instead of keeping the
    // previous name.
    state.DateField = items.size() == 4 ? items[3] : QString();
    state.Flag2Here = 1;
    state.Flag2HereAfg = rule.byCurrency && state.SqlCommandFilter.contains(namesCurrency);
}

// "AType:11;14" is (AType=14) OR (AType=11).
QString anyOfValues(const QString& fieldAndValues) {
    const Items parts = itemsOf(fieldAndValues, u":");
    QString condition;
    // Each further value wraps what is there: a third value 17 gives (AType=17) OR ((AType=14) OR
    // (AType=11)), and a single one stays AType=11 without brackets. The values are put in without
    // quotes, so text values would have to bring their own.
    for (const QString& value : itemsOf(parts[1], u";")) {
        const QString equal = parts[0] + u'=' + value;
        condition = condition.isEmpty() ? equal : QStringLiteral("(%1) OR (%2)").arg(equal, condition);
    }
    return condition;
}

void bringGoodsForward(ListCall& call) {
    const Items items = commaItems(call.p1), quantities = itemsOf(items[2], u"^");
    ListState& state = call.state;
    readNote(items[4], state);
    // Incoming kinds go to SelectThen1, outgoing ones to SelectThen2; exchanging them would
    // exchange the two conditions.
    state.SelectThen1 = anyOfValues(items[0]);
    state.SelectThen2 = anyOfValues(items[1]);
    readPair(quantities[0], state.TedField2H, state.BedField2H);
    // The second quantity is optional. The ":" in its place splits into two empty names, which
    // also clears those of an earlier call.
    readPair(quantities.value(1, QStringLiteral(":")), state.TedField3H, state.BedField3H);
    readPair(items[3], state.FiField2H, state.BesField2H);
    // Tells the load that goods are brought forward, where bringAmountsForward() sets 1.
    state.Flag2Here = 2;
}

// ToHere stands here twice, for different kinds of list, and only the one for In::List heeds the
// filter's currency. Their In values must not overlap, or the name would have two meanings in one
// list.
const Command commands[] = {
    {"BedBes", In::Lists, "debit column[^], credit column",
     "Puts each row's balance into BedRest or BesRest; with \"^\" into BedRest2 or BesRest2",
     with(putNetOnItsSide, {})},
    {"BedBesTaraz", In::List, "debit column[^], credit column", "The same, also in a list that has only BesRest2",
     with(putNetOnItsSide, {.secondPairAlone = true})},
    {"BedBesSgMain", In::List, "debit column, credit column",
     "Puts the balance of each row on show into BedRest or BesRest", with(putNetOnItsSide, {.onShow = true})},
    {"RestTashSGrid", In::Lists, "debit column, credit column, balance column, side column or -",
     "Writes the running balance into the rows on show; with \"-\" credit less debit, with its sign", runBalanceOnShow},
    {"ToHere", In::List, "debit field, credit field, note column:note[|English|Arabic][, date column]",
     "The next load starts with the sums from before the period, in the filter's currency",
     with(bringAmountsForward, {.byCurrency = true})},
    {"ToHere", In::List2 | In::TabbedList,
     "debit field, credit field, note column:note[|English|Arabic][, date column]",
     "The next load starts with the sums from before the period", with(bringAmountsForward, {})},
    {"ToHereAnbar", In::Lists,
     "field:incoming kinds, field:outgoing kinds, column:quantity field[^column:field], column:value field, note "
     "column:note[|English|Arabic]",
     "The next load starts with the stock from before the period", bringGoodsForward},
};

}  // namespace

// The array above is private to its file, so this function is the way to it from outside.
CommandFamily listBalanceCommands() {
    return {"Balances", commands};
}

// Figures that a row takes from another table by its key: balances kept in up to eight currencies, and plain fields.
// The table is read once, not once a row.
#include "actions/engines/loading/RowLookUp.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/stock/StockWalk.h"
#include "forms/list/engines/Reading.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"

#include <map>

namespace {

// Gives rows the amounts in up to eight currencies from a table summed by key, and nets them into
// debit and credit; a plain copy of fields by key stands beside it. convertCurrencies first loads
// the currencies, then runs one grouped statement for each key column that the rows turn out to
// need, and answers the rows from those results. The position of a currency ties everything
// together: place 0 belongs to the first amount column and the first rate column, so a currency
// must not move up when one before it is inactive.
constexpr int currencyCount = 8;

// An empty name marks a place held by an inactive currency. The rate is kept twice: as the text
// shown in the rows and as the number to reckon with.
struct Currency {
    QString name, rateText;
    Amount rate;
    // A held place has rate 0. As it multiplies by default, its amount adds 0 to the net instead
    // of being divided by 0.
    bool multiplies = true;
};

// Currencies in the order of the amount columns. An inactive currency keeps its place, without a name or rate.
std::vector<Currency> currencies(bool onlyActive) {
    TZyQuery record = companyRecords(
        "Select ExchangeName,ExchangeCodeNow,Kind,Active From ExchangeBasic Order By Sorting,ExchangeID");
    std::vector<Currency> found;
    for (; !record.atEnd() && found.size() < currencyCount; record.next()) {
        // The entry is added before the test for activity, so a skipped currency still takes up
        // its amount column and counts towards the eight.
        Currency& currency = found.emplace_back();
        if (onlyActive && !record.boolean(u"Active")) continue;
        const QString rate = record.text(1).trimmed();
        currency = {record.text(0), rate, amountOrError(rate), record.text(2).trimmed() == u"*"};
    }
    while (!found.empty() && found.back().name.isEmpty()) found.pop_back();
    return found;
}

// Held places have no name and bring no message. The messages do not stop the calculation.
void warnOfMissingRates(const std::vector<Currency>& currencies) {
    for (const Currency& currency : currencies)
        if (!currency.name.isEmpty() && currency.rate.isZero())
            ShowInfoBox(phrases::rateIsMissing.text().arg(currency.name));
}

// Places count from 0, field names from 1: place 0 is ArzMabEx1 and place 7 is ArzMabEx8.
QString amountField(int currency) {
    return QStringLiteral("ArzMabEx%1").arg(currency + 1);
}

// The alias SumKey lets the caller read the result by one key name whichever column it grouped by.
// An empty filter becomes 1=1 to keep the Where valid, and the brackets hold a filter with Or
// together.
QString sumsStatement(const QString& table, const QString& key, const QString& filter) {
    QStringList sums;
    for (int currency = 0; currency < currencyCount; ++currency)
        sums << QStringLiteral("Sum(%1) As %1").arg(amountField(currency));
    return sql("Select %c As SumKey, %c From %c Where (%c) Group By %c", key, sums.join(u','), table,
               filter.trimmed().isEmpty() ? QStringLiteral("1=1") : filter, key);
}

struct CurrencyRule {
    bool byLevel = false;  // the length of a code chooses the table's column; one of another length keeps the last
    bool onlyActive = false;
    bool warns = false;
};

// Amounts are written, then read back from the cells to be netted, so the net rests on the rounded
// amounts that the user sees.
void convertCurrencies(ListCall& call, const CurrencyRule& rule) {
    static const QHash<qsizetype, QString> levelFields{{1, "SLevel0"}, {3, "SLevel1"}, {6, "SLevel2"}, {10, "SLevel3"}};
    TRamTable& rows = call.memory();
    const auto column = [&](const QString& name) { return Column::byField(rows, name); };
    const Items items = commaItems(call.p1);
    const QString table = items[2];
    // Leaves before any statement is run and before any message about rates, since there is
    // nothing to fill.
    if (dataRowCount(rows) == 0) return;

    const std::vector<Currency> known = currencies(rule.onlyActive);
    if (rule.warns) warnOfMissingRates(known);
    const Column code = column(items[0]), debit = column("Bedehkar"), credit = column("Bestankar");
    std::vector<Column> amounts, rates;
    for (int currency = 0; currency < currencyCount; ++currency) {
        amounts.push_back(column(amountField(currency)));
        rates.push_back(column(QStringLiteral("ArzNerkhEx%1").arg(currency + 1)));
    }
    // Declared outside the walk because it carries over from row to row: after a code of length 3
    // has chosen SLevel1, a code of length 4 still uses SLevel1. Without levels it stays
    // SubjectCode, and the second item is not read.
    QString field = rule.byLevel ? items[1].trimmed() : QStringLiteral("SubjectCode");
    // Holds one set of sums per key column, loaded when the first row needs it. Rows of mixed
    // levels thus cost at most one statement for each column.
    std::map<QString, RecordsByKey> sumsByField;
    forRows(rows, [&](int row) {
        if (rule.byLevel) field = levelFields.value(code.text(row).size(), field);
        if (!sumsByField.contains(field))
            sumsByField.try_emplace(field, sumsStatement(table, field, call.state.SqlCommandFilter), u"SumKey");
        Amount net;
        for (size_t at = 0; at < currencyCount; ++at) {
            amounts[at].set(row, roundedText(sumsByField.at(field).amount(code.text(row), amountField(int(at)))));
            // With no currencies known the amounts are still shown, while the rate cells stay as
            // they are and the net remains 0.
            if (known.empty()) continue;
            // Columns past the last known currency repeat its rate text but count as 0. With three
            // currencies, the sixth column shows the rate of the third and adds nothing to the
            // net.
            const Currency& currency = known[std::min(at, known.size() - 1)];
            rates[at].set(row, currency.rateText);
            const Amount amount = at < known.size() ? amounts[at].amount(row) : Amount();
            // An amount of 100 at rate 4 adds 400 when the currency multiplies and 25 when it
            // divides.
            net += currency.multiplies ? amount * currency.rate : amount / currency.rate;
        }
        setSides(debit, credit, row, -net, SideDecimals::All);  // these tables keep credits above zero
    });
}

// One name, p2, serves as key column in the rows, as key field in the table and as its sort order,
// so both sides must call the key the same.
void copyFieldsByKey(ListCall& call) {
    copyLookedUpFields(call.memory(), Column::byField(call.memory(), call.p2),
                       {.table = call.p3, .keyField = call.p2, .fields = {}, .order = call.p2, .findsKeyless = true},
                       SplitText(call.p1, u"-"));
}

constexpr const char* currencyItems = "code column, level field, table";

}  // namespace

// Both currency commands share one function and differ in their rule alone. The empty rule of
// SummingAfg takes inactive currencies along, gives no warning and looks up by SubjectCode.
extern const Commands listFromTableCommands = {
    {"SummingAfgTCol", In::List, currencyItems,
     "Sums the active currencies of each account of any level, and nets them at today's rates",
     with(convertCurrencies, {.byLevel = true, .onlyActive = true, .warns = true})},
    {"SummingAfg", In::List, currencyItems, "Sums all currencies of each account, and nets them at today's rates",
     with(convertCurrencies, {})},
    {"ScanSpeed", In::List, "field-field; key field; table", "Copies these fields from the record with the row's key",
     copyFieldsByKey, threePacked},
};

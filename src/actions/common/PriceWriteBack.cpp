// A price that was typed on a row becomes the item's own. In the main document window not where a later document of
// the same kind has priced the item already: correcting an old invoice leaves today's price alone.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/SameWords.h"

namespace {

// Carries a price typed in a grid row into the table of the item that the row names. Most commands
// run writeBack with a WriteBackRule: it checks rights, a marker, an option and the document's
// number, turns the parameters into an ItemTable and its Targets, then tests and updates the rows
// inside one transaction. askAndWriteBack needs no option and no rule; it asks the user about the
// current row instead. One script name can stand in the command table several times, with another
// rule for each kind of window.
constexpr Phrase takeNewPrice{u"قیمت کالا نسبت به لیست تغییر کرده است، آیا قیمت جدید جایگزین شود؟",
                              u"The price differs from the list. Put the new price into the list?",
                              u"السعر يختلف عن القائمة. هل يحل السعر الجديد محله؟"};

// BySaleKind picks one column of p3 by a number found in a field, OneOrTwo pairs fields and
// columns in their order, and PurchasePrice writes M2 whatever p3 says.
enum class Columns { BySaleKind, OneOrTwo, PurchasePrice };
// OfItem compares the document's currency with M20 of the row's item, BaseByName with the option
// [FRial]; BaseByCode wants the exchange code 1.
enum class Currency { Any, OfItem, BaseByName, BaseByCode };
enum class Unless { Never, PricedLater, BoughtThisYear };

// The defaults make the plainest command: current row only, a price of 0 written too, no look at
// currency or other documents. The command table names just what differs.
struct WriteBackRule {
    const char* option = "[ReplaceFi]";
    Columns columns = Columns::BySaleKind;
    bool allRows = false;
    // Judged by the price of the first target alone.
    bool skipsZero = false;
    Unless unless = Unless::Never;
    Currency currency = Currency::Any;
};

struct Target {
    QString field, column;  // of the grid, of the item's table
};

// Reads p1 once and then answers for whichever row is asked. It keeps a reference to the grid, so
// it must not outlive the command.
class ItemTable {
public:
    explicit ItemTable(const Call& call) : m_grid(call.grid()) {
        const Items names = itemsOf(call.p1, u"-");
        m_codeField = names[0];
        // "Code-Goods" reads the code from the field Code and updates Goods; "Code" alone updates
        // Material.
        m_table = names.value(1, "Material");
    }
    QString code(int row) const { return m_grid.GetByField(m_codeField, row).trimmed(); }
    // The column is named after the table: Material gives MaterialCode. The same condition finds
    // the item in its own table and its rows in FactorRow, so both need a column of that name.
    QString isItem(int row) const { return sql("%cCode=%u", m_table, code(row)); }
    QString price(const QString& field, int row) const { return StripSeparators(m_grid.GetByField(field, row)); }

    // One Update sets all targets, so two prices of an item change together. The row must have a
    // code; both callers test that first.
    void write(int row, const std::vector<Target>& targets) const {
        QStringList assignments;
        for (const Target& target : targets) assignments << sql("%c=%u", target.column, price(target.field, row));
        DmHesab().connection().run(sql("Update %c Set %c Where %c", m_table, assignments.join(u','), isItem(row)));
    }

private:
    GridTable& m_grid;
    QString m_codeField, m_table;
};

// Gives at least one target, which writeBack relies on when it reads targets[0].
std::vector<Target> targetsOf(const Call& call, Columns columns) {
    if (columns == Columns::OneOrTwo) {
        const Items fields = itemsOf(call.p2, u"+"), names = itemsOf(call.p3, u"+");
        // The price fields decide how many there are: "A+B" with "M1+M3" gives A to M1 and B to
        // M3, while "A" alone leaves M3 untouched.
        if (fields.value(1).isEmpty()) return {{fields[0], names[0]}};
        return {{fields[0], names[0]}, {fields[1], names[1]}};
    }
    const Items price = itemsOf(call.p2, u"-"), names = itemsOf(call.p3, u"-");
    if (columns == Columns::PurchasePrice) return {{price[0], "M2"}};
    // The second part of p2 names a field that holds the sale kind; it isn't the kind itself.
    // Without that part, or with a single column in p3, kind 1 applies.
    const qint64 kind = price.size() > 1 && names.size() > 1 ? CleanTextToInt64(call.value(price[1])) : 1;
    // Kinds count from 1 and the list from 0: kind 2 of "M1-M2-M3" is M2. A kind of 0 or less is
    // taken as 1, which keeps the index from going below 0.
    return {{price[0], names[std::max<qint64>(kind, 1) - 1]}};
}

bool isInListCurrency(const Call& call, Currency currency, const QString& item) {
    if (currency == Currency::Any) return true;
    if (currency == Currency::BaseByCode) return call.value("Master.ExchangeCodes").trimmed() == u"1";
    const QString ofList =
        currency == Currency::BaseByName
            ? ResolvePlaceholder("[FRial]")
            : companyQuery().ExecSQLScaler(sql("Select M20 From Material Where MaterialCode=%u", item), "M20");
    return sameWords(ofList, call.value("Master.ExchangeName"));
}

// "Later" goes by document number, not by date: while 120 is corrected, a row for the item in 121
// of the same three types blocks the price and one in 119 doesn't. BoughtThisYear takes any
// numbered purchase, whatever document is open. Both look at the active year only.
bool isPricedElsewhere(const Call& call, Unless unless, const QString& isItem) {
    if (unless == Unless::Never) return false;
    const QString rows = unless == Unless::BoughtThisYear ? sql("FactorNum>0 And AType=%n And SType=1", purchaseKind)
                                                          : sql("FactorNum>%n And AType=%n And SType=%n And VType=%n",
                                                                call.value("Master.FactorNum").trimmed(),
                                                                call.form.AType, call.form.SType, call.form.VType);
    return companyQuery().ExecSQL(sql("Select Top 1 FactorNum From FactorRow Where %c And %c And SanadYear=%n", isItem,
                                      rows, session().ActiveYear)) > 0;
}

// Who can't save the document prices nothing by typing in it.
bool savesNothing(const Call& call) {
    // Either right is enough to go on.
    return !hasRight(call, Right::Insert) && !hasRight(call, Right::Edit);
}

void writeBack(Call& call, const WriteBackRule& rule) {
    if (savesNothing(call) || isSet(Marker::NoStockLookups)) return;
    if (!sameName(ResolvePlaceholder(rule.option).trimmed(), u"yes")) return;
    // Without a number there is nothing to compare later documents with, so a document that has
    // none yet leaves the item's price alone.
    if (rule.unless == Unless::PricedLater && call.value("Master.FactorNum").trimmed().isEmpty()) return;
    const ItemTable items(call);
    const std::vector<Target> targets = targetsOf(call, rule.columns);
    // Row 0 is left out when all rows are taken: a rowCount() of 5 means rows 1 to 4. Otherwise
    // first and last are both the current row.
    const int current = call.grid().currentRow(), last = rule.allRows ? call.grid().rowCount() - 1 : current;
    // Opened on the connection that ItemTable::write uses, so the updates of all rows are
    // committed together after the loop.
    sqlserver::Transaction transaction(DmHesab().connection());
    // Rows go from top to bottom; if an item stands in two of them, the lower price is the one
    // that stays.
    for (int row = rule.allRows ? 1 : current; row <= last; ++row) {
        if (items.code(row).isEmpty() || (rule.skipsZero && CleanTextToReal(items.price(targets[0].field, row)) == 0))
            continue;
        // The currency is tested first, so a row in another currency costs no search in FactorRow.
        if (isInListCurrency(call, rule.currency, items.code(row)) &&
            !isPricedElsewhere(call, rule.unless, items.isItem(row)))
            items.write(row, targets);
    }
    transaction.commit();
}

void askAndWriteBack(Call& call) {
    if (savesNothing(call) || isSet(Marker::NoStockLookups)) return;
    const ItemTable items(call);
    const Items fields = itemsOf(call.p2, u"-");
    const int row = call.grid().currentRow();
    const auto price = [&](int index) { return Column::byField(call.grid(), fields.value(index)).amount(row); };
    // The question comes last in the chain: the user sees it only for a row with a code whose two
    // prices differ.
    if (!items.code(row).isEmpty() && price(0) != price(1) && confirm(takeNewPrice, messageText(messages::attention)))
        items.write(row, {{fields[0], call.p3}});
}

constexpr auto byKind = "item field[-table]; price field[-sale kind]; column of kind 1[-of kind 2…]",
               oneOrTwo = "item field[-table]; price field[+field]; column[+column]";
constexpr auto purchases = "[ReplaceFiK]";
// In these windows the prices are written without looking for later documents.
constexpr In others = In::Document2 | In::QuickSale;

}  // namespace

// clang-format off
extern const Commands priceWriteBackCommands = {
    {"ReplaceFi", In::Document, byKind, "The row's price, if it has one, becomes the item's, unless a later document has the item",
     with(writeBack, {.skipsZero = true, .unless = Unless::PricedLater})},
    {"ReplaceFi", others, byKind, "The row's price becomes the item's", with(writeBack, {})},
    {"ReplaceFiKharid", In::Document, byKind,
     "The row's price, if it has one, becomes the item's by the option ReplaceFiK, unless a later document has "
     "the item", with(writeBack, {.option = purchases, .skipsZero = true, .unless = Unless::PricedLater})},
    {"ReplaceFiAfg", In::Document, byKind,
     "The row's price, also 0, becomes that of an item with the document's currency, unless a later document has "
     "the item", with(writeBack, {.unless = Unless::PricedLater, .currency = Currency::OfItem})},
    {"ReplaceFiAfgNew", In::Document, byKind,
     "In a document in the base currency the row's price, also 0, becomes the item's, unless a later document has "
     "the item", with(writeBack, {.unless = Unless::PricedLater, .currency = Currency::BaseByName})},
    {"ReplaceFiAfgNewKharid", In::Document, "item field[-table]; price field",
     "In a document in the base currency the row's price, if it has one, becomes the item's purchase price, "
     "unless a later document has the item",
     with(writeBack, {.columns = Columns::PurchasePrice, .skipsZero = true, .unless = Unless::PricedLater,
                      .currency = Currency::BaseByCode})},
    {"ScanReplaceFi", In::Document, byKind, "Every row's price becomes its item's, unless a later document has the item",
     with(writeBack, {.allRows = true, .unless = Unless::PricedLater})},
    {"ScanReplaceFi", others, byKind, "Every row's price becomes its item's", with(writeBack, {.allRows = true})},
    {"ReplaceFiK", In::Document, oneOrTwo, "One or two prices of the row become the item's, unless a later document has it",
     with(writeBack, {.option = purchases, .columns = Columns::OneOrTwo, .unless = Unless::PricedLater})},
    {"ReplaceFiK", others, oneOrTwo, "One or two prices of the row become the item's",
     with(writeBack, {.option = purchases, .columns = Columns::OneOrTwo})},
    {"ReplaceFiK", In::Entry, oneOrTwo, "One or two prices of the row become the item's, unless it was bought this year",
     with(writeBack, {.option = purchases, .columns = Columns::OneOrTwo, .unless = Unless::BoughtThisYear})},
    {"ScanReplaceFiK", In::Document, oneOrTwo,
     "One or two prices of every row become its item's, unless a later document has the item",
     with(writeBack, {.option = purchases, .columns = Columns::OneOrTwo, .allRows = true, .unless = Unless::PricedLater})},
    {"ScanReplaceFiK", others, oneOrTwo, "One or two prices of every row become its item's",
     with(writeBack, {.option = purchases, .columns = Columns::OneOrTwo, .allRows = true})},
    {"ReplaceFiQue", In::FullDocuments, "item field[-table]; price field-list price field; column",
     "Asks whether a price that differs from the list shall become the item's", askAndWriteBack},
};
// clang-format on

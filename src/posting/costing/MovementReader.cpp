/*
 * Reads the movements of items from the database, turns the rows into Movement values, and
 * remembers them as long as a CostingScope lives. loadMovements() first looks for a remembered
 * answer, then tries to cut one out of a longer period, then reads several items ahead, and at
 * last reads the one item alone. All of this and storedPrice() share one static Remembered, which
 * the outermost scope fills and the end of the last scope clears. Without a scope, each question
 * goes to the database.
 */
#include "posting/costing/MovementReader.h"

#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "posting/costing/StockCost.h"
#include "sqlserver/Error.h"
#include "sqlserver/Server.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QHash>

#include <algorithm>

namespace {

using Loaded = std::shared_ptr<const LoadedMovements>;

// Used by readAhead() and storedPrice(). A larger number saves statements but keeps more movements
// in memory at once.
constexpr int itemsPerStatement = 100;

struct Remembered {
    // Number of CostingScope objects alive. Nested ones share what the outermost has set.
    int scopes = 0;
    QStringList asked;                                  // items whose costs will be asked for, in this order
    QHash<QString, Amount> stock;                       // stock on hand by item, from the caller; empty: to be summed
    QHash<QString, QHash<QString, Loaded>> ofQuestion;  // movements by question, then by item
    QHash<QString, QString> storedPrices;               // prices in the items' records (M2), by item
    QString lastDay;                                    // last day for which costs will be asked; "": unknown
    std::pair<QString, Loaded> untilDay;                // latest question about fewer days than were read; its answer
};

// The one shared state of these functions. It has no lock, so they must be called from one thread.
Remembered& remembered() {
    static Remembered all;
    return all;
}

const QString itemColumn = QStringLiteral("MaterialCode");

QStringList columnsOf(const MovementSource& source) {
    QStringList columns{QStringLiteral("FacCode"), QStringLiteral("AType"), QStringLiteral("FCount"),
                        QStringLiteral("FactorDate"), QStringLiteral("SanadYear")};
    // The price column and the further ones are up to the caller and may repeat a column of the
    // list.
    const auto add = [&columns](const QString& name) {
        if (!columns.contains(name, Qt::CaseInsensitive)) columns << name;
    };
    if (source.takesBack) add(QStringLiteral("FactorNum"));
    add(source.priceColumn);
    if (!source.purchaseKind.isEmpty()) add(QStringLiteral("FiKharid"));
    if (source.lineTotals) add(QStringLiteral("Price"));
    if (source.signedCounts) add(QStringLiteral("FCountSign"));
    for (const QString& name : source.further) add(name);
    // Comes last, because add() compares the plain names.
    for (QString& name : columns) name = sqlserver::identifier(name);
    return columns;
}

QString ofItems(const MovementSource& source, const QStringList& items) {
    QStringList codes;
    for (const QString& item : items) codes += sql(u"%s", item);
    QStringList conditions{items.size() == 1 ? sql(u"MaterialCode=%c", codes[0])
                                             : sql(u"MaterialCode In (%c)", codes.join(u','))};
    // Dates are compared as texts, which works because year, month and day stand in this order
    // with a fixed number of digits.
    if (!source.until.isEmpty()) conditions << sql(u"FactorDate<=%s", source.until);
    // Goes into the statement as it stands and is joined by And, so a condition with Or needs its
    // own brackets.
    if (!source.condition.isEmpty()) conditions << source.condition;
    return conditions.join(QStringLiteral(" And "));
}

sqlserver::ResultSet rowsOf(const MovementSource& source, const QStringList& items) {
    QStringList columns = columnsOf(source);
    const bool isOne = items.size() == 1;
    // The item's code is read and sorted by first, so that the rows of an item stand together, as
    // readAhead() needs them.
    if (!isOne) columns += itemColumn;
    if (source.netOfInvoice) columns += QStringLiteral("added.Extra,added.InvoiceSum");
    // Only rows of purchase returns get a number here; in the others the column is Null.
    if (source.takesBack)
        columns +=
            sql(u"Case When AType=%n Then (Select b.FC17 From FactorRow b Where b.FacCode=%c.FacCode) End As Purchase",
                purchaseReturnKind, source.table);
    return companyRecords(sql(u"Select %c From %c%c Where %c%c Order By %c%c", columns.join(u','), source.table,
                              source.netOfInvoice ? withInvoiceOfPurchase : "", ofItems(source, items),
                              source.onlyBatches ? sql(u" And AType In (%c)", batchKinds.join(u',')) : QString(),
                              isOne ? QString() : itemColumn + u',', source.order))
        .rows();
}

// Stock on hand by item, so that questions about batches needn't read the many sales. Other questions get nothing.
QHash<QString, Amount> stockOf(const MovementSource& source, const QStringList& items) {
    QHash<QString, Amount> stock;
    if (!source.onlyBatches) return stock;
    if (const auto& known = remembered().stock; !known.isEmpty()) {
        // An item that the caller's stock lacks counts as 0.
        for (const QString& item : items) stock[item] = known.value(item);
        return stock;
    }
    // Some shops let FCountSign count a row of any quantity as one piece. FCount then tells the units.
    const bool countsPieces = !(optionCodes(u"InputTypeP") + optionCodes(u"ExitTypeP")).isEmpty();
    // The sign comes from one column and the units from the other: FCountSign -1 and FCount 12
    // give -12.
    const sqlserver::ResultSet sums =
        companyRecords(sql(u"Select MaterialCode,Sum(%c) As Units From %c Where %c Group By MaterialCode",
                           countsPieces ? "Sign(FCountSign)*Abs(FCount)" : "FCountSign", source.table,
                           ofItems(source, items)))
            .rows();
    for (int row = 0; row < sums.rowCount(); ++row) stock[sums.text(row, 0)] = Amount(sums.number(row, 1));
    return stock;
}

// One item's movements: `size` records of `rows`, from `first` on.
Loaded movementsOf(const MovementSource& source, const sqlserver::ResultSet& rows, int first, int size, Amount stock) {
    const auto loaded = std::make_shared<LoadedMovements>();
    // Kept along with the movements, because LoadedMovements::text() reads further columns by the
    // record number.
    loaded->rows = rows;
    if (source.onlyBatches) loaded->stock = stock;
    // Columns that the source didn't ask for aren't found. They are only read below under the same
    // condition under which columnsOf() or rowsOf() adds them.
    const int row = rows.columnIndex(u"FacCode"), kind = rows.columnIndex(u"AType"),
              count = rows.columnIndex(u"FCount"), year = rows.columnIndex(u"SanadYear"),
              price = rows.columnIndex(source.priceColumn), purchase = rows.columnIndex(u"FiKharid"),
              total = rows.columnIndex(u"Price"), sign = rows.columnIndex(u"FCountSign"),
              added = rows.columnIndex(u"Extra"), sum = rows.columnIndex(u"InvoiceSum"),
              date = rows.columnIndex(u"FactorDate"), document = rows.columnIndex(u"FactorNum"),
              named = rows.columnIndex(u"Purchase");
    static const KindList purchases(u"11-12-14-111-159");
    const KindList purchaseKinds(source.purchaseKind);
    loaded->movements.resize(size_t(size));
    const auto amount = [&rows](int record, int column) { return Amount(rows.number(record, column)); };
    for (int record = first; record < first + size; ++record) {
        Movement& movement = loaded->movements[size_t(record - first)];
        movement.record = record;
        movement.kind = int(rows.number(record, kind));
        movement.row = int(rows.number(record, row));
        movement.year = int(rows.number(record, year));
        movement.count = amount(record, count);
        // Scripts may name any column as the price. Texts that are no numbers count as 0.
        movement.price = amountOrZero(rows.text(record, price));
        // For the kinds that the source names, FiKharid replaces the price unless it is 0.
        if (purchaseKinds.contains(movement.kind))
            if (const Amount cost = amount(record, purchase); !cost.isZero()) movement.price = cost;
        if (source.lineTotals) movement.total = amount(record, total);
        if (source.signedCounts) movement.signedCount = amount(record, sign);
        // Rows of other kinds need neither the values for takeBackPurchases() nor a share of the
        // invoice's extra amount.
        if (!purchases.contains(movement.kind)) continue;
        if (source.takesBack) {
            // 1405/01/31 becomes 14050131, so that days can be compared as numbers.
            movement.day = rows.text(record, date).remove(u'/').toInt();
            movement.document = int(rows.number(record, document));
            movement.purchase = rows.text(record, named).toInt();
            // Must be set before the share is added below, since it is the price as it was read.
            movement.billed = movement.price;
        }
        const Amount more = source.netOfInvoice ? amount(record, added) : Amount();
        if (more.isZero()) continue;
        const Amount whole = amount(record, sum);
        // Spreads the extra amount in proportion to the value: at -50 on an invoice of 1000, a
        // price of 100 becomes 95. A total that wasn't read stays 0.
        for (Amount* value : {&movement.price, &movement.total}) *value += *value * more / whole;
    }
    return loaded;
}

// Movements of the item and of the items that will be asked for next. Empty if the item must be read by itself, for
// example because the books write a code in another way, such as with small letters.
QHash<QString, Loaded> readAhead(const MovementSource& source) {
    const QStringList& asked = remembered().asked;
    const qsizetype place = asked.indexOf(source.item);
    if (place < 0) return {};
    // Starts at the item in question, since those before it in the list should have had their
    // turn.
    const QStringList items = asked.mid(place, itemsPerStatement);
    if (items.size() == 1) return {};
    const sqlserver::ResultSet rows = rowsOf(source, items);
    QHash<QString, Amount> stock = stockOf(source, items);
    const int code = rows.columnIndex(itemColumn);
    QHash<QString, Loaded> found;
    for (int first = 0, next; first < rows.rowCount(); first = next) {
        const QString item = rows.text(first, code);
        for (next = first + 1; next < rows.rowCount() && rows.text(next, code) == item;) ++next;
        // A code that comes twice or wasn't asked for shows that the database treats codes as
        // equal which differ here. The rows can't be assigned reliably then, so the whole answer
        // is given up.
        if (found.contains(item) || !items.contains(item)) return {};
        // take() removes the sum from `stock`, so that the end of this function can see whether
        // any is left over.
        found[item] = movementsOf(source, rows, first, next - first, stock.take(item));
    }
    // Items without rows get an empty answer, so that they aren't asked for again.
    for (const QString& item : items)
        if (!found.contains(item)) found[item] = movementsOf(source, rows, 0, 0, stock.take(item));
    // A sum left over stands under a code written in another way, such as "a1" for "A1", and the
    // item would wrongly have a stock of 0.
    return stock.isEmpty() ? found : QHash<QString, Loaded>();
}

}  // namespace

// Throws for a column that wasn't read, so columns beyond the fixed ones must be named in the
// source's `further`.
QString LoadedMovements::text(const Movement& movement, const QString& column) const {
    const int index = rows.columnIndex(column);
    if (index < 0)
        throw sqlserver::Error(sqlserver::ErrorKind::Name, QStringLiteral("Invalid column name '%1'.").arg(column));
    return rows.text(movement.record, index);
}

namespace {

// Movements until the evening of a day. `all` is sorted by date.
Loaded partUntil(const QString& day, const Loaded& all) {
    const auto part = std::make_shared<LoadedMovements>();
    // A binary search, which needs the movements in the order of their dates.
    const auto later = std::ranges::partition_point(all->movements, [&](const Movement& movement) {
        return all->text(movement, QStringLiteral("FactorDate")) <= day;
    });
    part->movements.assign(all->movements.begin(), later);
    // The part keeps all rows, since the record numbers in its movements count from the first row
    // of the whole.
    part->rows = all->rows;
    return part;
}

}  // namespace

Loaded loadMovements(const MovementSource& source) {
    Remembered& all = remembered();
    // Holds whatever shapes the answer, except the item. A new field of MovementSource that
    // changes the statement or the movements must be added here, or wrong answers are reused. The
    // flags are added up as bits: netOfInvoice and lineTotals give 1 + 8 = 9.
    const QString question =
        QStringList{source.further.join(u','),
                    source.table,
                    source.condition,
                    source.until,
                    source.order,
                    source.priceColumn,
                    source.purchaseKind,
                    QString::number(source.netOfInvoice + 2 * source.takesBack + 4 * source.onlyBatches +
                                    8 * source.lineTotals + 16 * source.signedCounts)}
            .join(u'\n');
    if (const Loaded known = all.ofQuestion.value(question).value(source.item)) return known;
    // A shorter period can be cut out of the longest one if the rows are sorted by date first.
    // Questions about batches are left out, because their stock is a sum up to their own day.
    if (source.until < all.lastDay && !source.until.isEmpty() && !source.onlyBatches &&
        source.order.startsWith(QStringLiteral("FactorDate,"))) {
        const QString part = source.item + u'\n' + question;
        if (all.untilDay.first == part) return all.untilDay.second;
        MovementSource whole = source;
        whole.until = all.lastDay;
        // The inner call asks for lastDay itself, fails the test above and so doesn't come back
        // here. Only the latest part is kept.
        all.untilDay = {part, partUntil(source.until, loadMovements(whole))};
        return all.untilDay.second;
    }
    // With 250 items asked for in the order of the list, three statements read all rows, for 100,
    // 100 and 50 items.
    if (!all.asked.isEmpty()) {
        if (QHash<QString, Loaded> next = readAhead(source); !next.isEmpty())
            // Movements that were read before for this question are forgotten, to save memory.
            return (all.ofQuestion[question] = std::move(next))[source.item];
    }
    const sqlserver::ResultSet rows = rowsOf(source, {source.item});
    Amount stock;
    // The sum stands under the item's code as the books write it, perhaps with small letters.
    for (const Amount ofCode : stockOf(source, {source.item})) stock += ofCode;
    const Loaded loaded = movementsOf(source, rows, 0, rows.rowCount(), stock);
    // Adds to the remembered items instead of replacing them. Without a scope nothing is kept, as
    // nothing would clear it.
    if (all.scopes > 0) all.ofQuestion[question][source.item] = loaded;
    return loaded;
}

QString storedPrice(const QString& item) {
    Remembered& all = remembered();
    const qsizetype place = all.asked.indexOf(item);
    // Reads the prices of the next items, too, so that most calls in a long list need no
    // statement.
    if (place >= 0 && !all.storedPrices.contains(item)) {
        QStringList codes;
        for (const QString& next : all.asked.mid(place, itemsPerStatement)) codes += sql(u"%s", next);
        const sqlserver::ResultSet prices =
            companyRecords(sql(u"Select MaterialCode,M2 From Material Where MaterialCode In (%c)", codes.join(u',')))
                .rows();
        for (int row = 0; row < prices.rowCount(); ++row) all.storedPrices[prices.text(row, 0)] = prices.text(row, 1);
    }
    // A price may still be missing here, if the item isn't in the list or the table writes its
    // code in another way. The item is then asked for by itself.
    const auto known = all.storedPrices.constFind(item);
    return known != all.storedPrices.constEnd()
               ? *known
               : companyRecords(sql(u"Select M2 From Material Where MaterialCode=%s", item)).text(0);
}

CostingScope::CostingScope(const QStringList& items, const QHash<QString, Amount>& stock) {
    Remembered& all = remembered();
    // Only the outermost scope sets the list and the stock. An inner one is counted, but its
    // arguments have no effect.
    if (all.scopes++ > 0) return;
    all.asked = items;
    all.stock = stock;
}

CostingScope::CostingScope(const QString& lastDay) : CostingScope() {
    // The other constructor has already counted this scope, so 1 means that it is the outermost.
    if (remembered().scopes == 1) remembered().lastDay = lastDay;
}

CostingScope::~CostingScope() {
    // Movements that a caller still holds stay valid, as they are shared pointers.
    if (--remembered().scopes == 0) remembered() = {};
}

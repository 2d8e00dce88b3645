#include "admin/years/CarriedStock.h"

#include "admin/tables/TableCopy.h"
#include "catalog/FormInfo.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "posting/costing/OpenBatches.h"
#include "posting/costing/StockValue.h"
#include "session/NumberFormat.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/Texts.h"

namespace {

const QString endOfTime = QStringLiteral("9999/12/30"), memory = QStringLiteral("CarriedStock"), allStores;
constexpr Phrase changedByHand{
    u"موجودی اول دورهٔ این کالاها در سال جدید دستی تغییر کرده است (اکنون / سال قبل):\n%1\nبا ارقام سال قبل جایگزین شود؟",
    u"The opening stock of these items was changed by hand in the new year (now / old year):\n%1\n"
    u"Replace it by the old year's figures?",
    u"عدل رصيد أول المدة لهذه الأصناف يدويا في السنة الجديدة (الآن / السنة السابقة):\n%1\n"
    u"هل يستبدل بأرقام السنة السابقة؟"};

// Unit cost, rounded up. Rounded down, 3 × 33.333333 would be less than the amount of 100, and the document's window
// might refuse to save the row.
double roundedUp(double cost) {
    const Amount exact = Amount(cost).rounded(9), near = exact.rounded(6);
    return (near < exact ? near + Amount(0.000001) : near).toDouble();
}

// Unit cost of an item, by the option FiExecute.
double unitCost(const QString& item) {
    const StockValue stock = GetStockFifoValue(item, endOfTime, chosenPriceKind(), allStores);
    // A cost of 0 may be right: goods that left before they arrived get their cost in the year of their arrival.
    if (!stock.count.isZero() || stock.unitCost != 0) return roundedUp(stock.unitCost);
    // Stores with too many and too few units may add up to 0. Then the item's latest price is taken.
    return itemCost({.rule = latestCosting, .item = item, .date = endOfTime, .inputs = arrivalKinds, .atOwnCost = true})
        .unitCost.value_or(0);
}

// Reads stock from document rows or from CarriedStock. `rows`: SQL of a table with its condition.
Stock storedStock(sqlserver::Connection& books, const QString& rows) {
    TZyQuery query(&books);
    Stock stock;
    for (query.ExecSQL("Select MaterialCode, AnbarColCode, FCount, Fi, FC7, FC8 From " + rows); !query.atEnd();
         query.next())
        stock[query.text(0).trimmed()].push_back({{},
                                                  {},
                                                  query.text(1).trimmed(),
                                                  {},
                                                  amountOrZero(query.text(u"FCount")),
                                                  query.number(u"Fi"),
                                                  {},
                                                  query.text(u"FC7").trimmed(),
                                                  query.text(u"FC8").trimmed()});
    return stock;
}

// Divides an item's stock into batches. A store first gets the batches that it has received itself. Quantities in
// further units, such as cartons, aren't divided: the store's first batch gets them.
std::vector<CarriedRow> byBatch(std::vector<CarriedRow> stores, std::vector<OpenBatch> batches) {
    std::vector<CarriedRow> parts;
    const auto split = [&](CarriedRow& row, bool onlyOwn) {
        for (OpenBatch& batch : batches) {
            const Amount count = std::min(row.count, batch.left);
            // Goods without an expiry date stay in the store's undivided row.
            if (count <= Amount() || batch.expires.isEmpty() || (onlyOwn && batch.store != row.store)) continue;
            row.count -= count;
            batch.left -= count;
            const auto alike = std::ranges::find_if(parts, [&](const CarriedRow& part) {
                return part.store == row.store && part.batch == batch.number && part.expires == batch.expires;
            });
            if (alike != parts.end()) {
                alike->count += count;
                continue;
            }
            CarriedRow part = row;
            part.count = count;
            part.batch = batch.number;
            part.expires = batch.expires;
            parts.push_back(part);
            row.furtherCounts.fill("0");
        }
    };
    for (const bool onlyOwn : {true, false})
        for (CarriedRow& row : stores) split(row, onlyOwn);
    std::erase_if(stores, [](const CarriedRow& row) { return row.count.isZero(); });
    stores.insert(stores.end(), parts.begin(), parts.end());
    return stores;
}

// Text of an item's stock, by which changes are found. Costs are rounded and the usual store isn't named, since saving
// in the document's window may change these by itself.
QString figuresOf(const Stock& stock, const QString& item) {
    const auto found = stock.find(item);
    if (found == stock.end()) return QStringLiteral("0");
    const QString usualStore = ResolvePlaceholder(QStringLiteral("[DefaultAnbar]")).trimmed();
    QStringList figures;
    for (const CarriedRow& row : found->second)
        figures +=
            QStringLiteral("%1 × %2").arg(row.count.rounded(4).text(), FormatRoundNumber(WithDecimals, row.cost)) +
            (row.store.isEmpty() || row.store == usualStore ? QString() : " [" + row.store + u']') +
            (row.expires.isEmpty() ? QString() : " {" + row.expires + u' ' + row.batch + u'}');
    figures.sort();
    return figures.join(u" + ");
}

// Tells whether the books have the table CarriedStock, and adds the columns for batches that it lacks in older books.
bool hasMemory(sqlserver::Connection& books) {
    if (!hasTable(books, memory)) return false;
    TZyQuery rows(&books);
    rows.ExecSQL(sql("Select Top 0 * From %i", memory));
    for (const char* column : {"FC7", "FC8"})
        if (!rows.hasField(QString(column))) books.run(sql("Alter Table %i Add %i nvarchar(255)", memory, column));
    return true;
}

bool userKeeps(QStringList differences) {
    differences.sort();
    return !confirm(changedByHand.text().arg(shownLines(differences)), {}, BoxIcon::Warning);
}

}  // namespace

QString isCarriedStock(const QString& year) {
    return sql("SanadYear=%n And F50=%s", year, QString(carriedMark));
}

QString isNoneOf(const QSet<QString>& items) {
    QStringList codes{"''"};
    for (const QString& item : items) codes += sql("%s", item);
    return sql("MaterialCode Not In (%c)", codes.join(u','));
}

// Stock of the open year by item. An item has the same unit cost in all stores, since transfers between them carry no
// price.
Stock closingStock() {
    QStringList sums;
    for (const QString& unit : furtherUnits) sums += sql("Round(Sum(IsNull(%c,0)),6) As %c", unit + "Sign", unit);
    TZyQuery rows = companyRecords(
        sql("Select s.*, m.MaterialName, m.M1, a.AnbarColName From "
            "(Select MaterialCode, IsNull(AnbarColCode,'') As Store, Round(Sum(FCountSign),6) As OnHand, %c "
            "From FactorRow Where SanadYear=%n Group By MaterialCode, IsNull(AnbarColCode,'')) s "
            "Left Join Material m On m.MaterialCode=s.MaterialCode Left Join AnbarCol a On a.AnbarColCode=s.Store "
            "Where s.OnHand<>0 Order By s.MaterialCode, s.Store",
            sums.join(u','), session().ActiveYear));
    Stock stock;
    QStringList items;
    for (int row = 0; row < rows.recordCount(); ++row) items += rows.rows().text(row, 0).trimmed();
    const CostingScope readsAhead(items);
    const WaitBoxGuard waiting(rows.recordCount() + 1);
    for (; !rows.atEnd(); rows.next()) {
        const QString item = rows.text(u"MaterialCode").trimmed();
        std::vector<CarriedRow>& stores = stock[item];
        const double cost = stores.empty() ? unitCost(item) : stores.front().cost;
        QStringList furtherCounts;
        for (const QString& unit : furtherUnits) furtherCounts += rows.text(unit);
        stores.push_back({rows.text(u"MaterialName"), rows.text(u"M1"), rows.text(u"Store").trimmed(),
                          rows.text(u"AnbarColName"), amountOrZero(rows.text(u"OnHand")), cost, furtherCounts});
        StepWaitBox(rows.recNo());
    }
    if (!optionIs(u"UseBatches", u"yes")) return stock;
    std::map<QString, std::vector<OpenBatch>> batches;
    for (const OpenBatch& batch : openBatches()) batches[batch.item].push_back(batch);
    for (auto& [item, ofItem] : batches)
        if (const auto found = stock.find(item); found != stock.end())
            found->second = byBatch(std::move(found->second), std::move(ofItem));
    return stock;
}

Amount valueOf(const Stock& stock) {
    Amount value;
    for (const auto& [item, stores] : stock)
        for (const CarriedRow& row : stores) value += row.value();
    return postedValue(value);
}

Amount postedValue(Amount sum) {
    return sum.rounded(numberFormat().roundFactor);
}

QSet<QString> itemsKeptAsTyped(sqlserver::Connection& newBooks, const QString& year, const Stock& closing,
                               bool keepsAll) {
    const QString ofCarried = sql("In (Select FactorId From Factor Where %c)", isCarriedStock(year));
    const Stock now = storedStock(newBooks, "FactorRow Where FactorId " + ofCarried);
    const Stock before = hasMemory(newBooks) ? storedStock(newBooks, sql("%i Where SanadYear=%n", memory, year)) : now;
    QSet<QString> changed;
    for (const Stock* stock : {&now, &before})
        for (const auto& [item, stores] : *stock)
            if (figuresOf(now, item) != figuresOf(before, item) && figuresOf(now, item) != figuresOf(closing, item))
                changed += item;
    QStringList differences;
    for (const QString& item : changed)
        differences += QChar(0x200E) + item + ": " + figuresOf(now, item) + " / " + figuresOf(closing, item);
    QSet<QString> kept = changed.isEmpty() || keepsAll || userKeeps(differences) ? changed : QSet<QString>();

    // An item that stands only in the user's own opening documents isn't carried, or its stock would count twice.
    const QString ownDocuments =
        sql("FactorRow Where SanadYear=%n And AType=%n And FactorId Not %c", year, openingKind, ofCarried);
    for (const auto& [item, stores] : storedStock(newBooks, ownDocuments))
        if (!now.contains(item)) kept += item;
    return kept;
}

void rememberCarried(sqlserver::Connection& newBooks, const QString& year, const Stock& closing,
                     const QSet<QString>& keptItems) {
    if (!hasMemory(newBooks))
        newBooks.run(
            sql("Create Table %i (SanadYear int, MaterialCode nvarchar(50), AnbarColCode nvarchar(50), "
                "FCount float, Fi float, FC7 nvarchar(255), FC8 nvarchar(255))",
                memory));
    // Items that stay as typed keep their former rows in CarriedStock, so that the next run still sees that they were
    // changed.
    newBooks.run(sql("Delete From %i Where SanadYear<>%n Or %c", memory, year, isNoneOf(keptItems)));
    for (const auto& [item, stores] : closing) {
        if (keptItems.contains(item)) continue;
        for (const CarriedRow& row : stores)
            newBooks.run(sql(
                "Insert Into %i(SanadYear,MaterialCode,AnbarColCode,FCount,Fi,FC7,FC8) Values(%n,%s,%s,%n,%n,%u,%u)",
                memory, year, item, row.store, row.count.toDouble(), row.cost, row.batch, row.expires));
    }
}

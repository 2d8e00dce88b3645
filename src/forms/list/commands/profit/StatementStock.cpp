// What the stock is worth at both ends of a statement's period: costed item by item, or at the last purchase prices.
#include "actions/engines/loading/RecordsByKey.h"
#include "catalog/DocumentKinds.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "catalog/codes/ServiceCodes.h"
#include "catalog/tokens/DateParts.h"
#include "forms/list/commands/profit/ProfitStatement.h"
#include "posting/costing/Costing.h"
#include "posting/costing/MovementReader.h"
#include "posting/costing/StockValue.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Gives the value of the stock at the start or the end of a period by one of two routes.
// costOfAllItems asks the costing for each item and adds up the answers; atLastPurchasePrices
// reads all movements in one pass, counts what is left and multiplies by the last price.
// StockValuation chooses between them from the method and the rule, separately for opening and
// closing. The opening can also come from the opening document, which is used when the second
// route finds no movements.
constexpr Phrase openingCaption{u"موجودی اول دوره", u"Opening stock", u"مخزون أول المدة"};
constexpr Phrase closingCaption{u"موجودی پایان دوره", u"Closing stock", u"مخزون آخر المدة"};

// The costing function is a parameter, so one loop serves both the value on an evening and the
// value before a date. Items that stand in no document are not asked for.
Amount costOfAllItems(const QString& caption, const QString& store, decltype(GetStockFifoValue) stockOf,
                      const QString& date, int method) {
    TZyQuery query = companyQuery();
    const QStringList items = query.ExecSQL(
        "Select MaterialCode From Material Where MaterialCode In (Select MaterialCode From FactorRow) Order By "
        "MaterialCode",
        "MaterialCode");
    const WaitBoxGuard waiting(int(items.size()));
    // Both guards live until the return and so cover every costing in the loop.
    const CostingScope readsAhead(items);
    Amount sum;
    for (int done = 0; const QString& item : items) {
        const Amount value = stockOf(item, date, method, store).value;
        sum += value;
        SetWaitDProgressText(++done, QStringLiteral("%1[%2]: %3").arg(caption, item, value.text()));
    }
    return sum;
}

// The condition stands in terms of the documents' heads, too.
Amount openingDocument(const QString& condition) {
    TZyQuery query = companyRecords(sql("Select Sum(Price) As SumBed From %c Where SanadYear=%n And %c%c",
                                        condition.isEmpty() ? "FactorRow" : "FactorInfo", session().ActiveYear,
                                        ofOpeningStock, condition.isEmpty() ? QString() : sql(" And (%c)", condition)));
    // A sum over no rows is Null in SQL; here it counts as zero.
    return amountOrZero(query.text(u"SumBed"));
}

// Projects have no stock of their own, but in the plain statement.
QString conditionOnStock(const StockValuation& valuation) {
    const QString& condition = valuation.period.condition;
    // A condition that mentions ProjectCode is dropped as a whole, with whatever else it asks for.
    return valuation.rule.plainPurchases || !condition.contains(u"ProjectCode") ? condition : QString();
}

// Unless a condition narrows them, the movements of all years count.
QString movementsWhere(const StockValuation& valuation, const QString& dates) {
    const QString condition = conditionOnStock(valuation);
    const bool plain = valuation.rule.plainPurchases;
    // The dates must come first, since each further part is appended with And.
    QString where = dates;
    if (!condition.isEmpty() || plain) where += sql(" And SanadYear=%n", session().ActiveYear);
    if (!condition.isEmpty()) where += sql(" And (%c)", condition);
    // A missing SType counts as 0, so such rows stay in.
    return plain ? where + " And IsNull(SType,0)<>37" : where;
}

Movement purchaseOf(const TZyQuery& row) {
    Movement movement;
    movement.kind = row.integer(u"AType");
    movement.year = row.integer(u"SanadYear");
    movement.count = amountOrZero(row.text(u"FCount"));
    // The price includes the row's share of the invoice's extra costs; `billed` below keeps the
    // bare Fi.
    movement.price = amountOrZero(row.text(u"Cost"));
    // "1402/05/17" becomes 14020517, which sorts like the date.
    movement.day = row.text(u"FactorDate").remove(u'/').toInt();
    movement.document = row.integer(u"FactorNum");
    // Only a return names the purchase that it takes back, so the field is left at its default for
    // other kinds.
    if (movement.kind == purchaseReturnKind) movement.purchase = row.text(goodsFrom::invoice).toInt();
    movement.billed = amountOrZero(row.text(u"Fi"));
    return movement;
}

// The price of goods that have left before any purchase: their unit cost on this evening, by the costing that the shop
// has chosen.
Amount priceOfLaterOnes(const StockValuation& valuation, const QString& item, const QString& evening) {
    return Amount(GetStockFifoValue(item, evening, valuation.method, {}).unitCost);
}

// In the costing's order, so that both take the same invoice of a day as its last. An item that was never bought counts
// at the price on its card. Nothing: there were no movements.
std::optional<Amount> atLastPurchasePrices(const StockValuation& valuation, const QString& evening) {
    const StockKinds kinds{KindList(ResolvePlaceholder("[InputType]")), KindList(ResolvePlaceholder("[ExitType]")),
                           StockKinds::Both::Cancels};
    // These kinds may set a price. Plain purchases ignore the setting and keep to two kinds.
    const KindList pricing(valuation.rule.plainPurchases ? QStringLiteral("11-14")
                                                         : QString("11-14-" + ResolvePlaceholder("[LastFiii]")));
    struct Held {
        Amount count;
        Movements purchases;  // with returns to suppliers, and arrivals without a purchase
    };
    QHash<QString, Held> stock;
    // An extra of 50 on an invoice of 1000 raises a Fi of 100 to a Cost of 105. NullIf avoids a
    // division by zero, and IsNull then leaves Fi as it is. Within a day higher kinds come first.
    TZyQuery row = companyRecords(sql(
        "Select MaterialCode,AType,Fi*(1+IsNull(added.Extra/NullIf(added.InvoiceSum,0),0)) As Cost,FCount,Fi,"
        "FactorDate,FactorNum,FC17,SanadYear From FactorInfo%c Where %c Order By FactorDate,-AType,FactorNum,FacCode",
        withInvoiceOfPurchase, movementsWhere(valuation, sql("FactorDate<=%s", evening))));
    for (; !row.atEnd(); row.next()) {
        // Trimmed, so that padded codes of one item share an entry.
        Held& held = stock[row.text(u"MaterialCode").trimmed()];
        const int kind = row.integer(u"AType");
        held.count += kinds.signedCount(kind, amountOrZero(row.text(u"FCount")));
        // Returns and receipts do not set the price by themselves, but the steps below need them
        // to correct the purchases.
        if (pricing.contains(kind) || kind == purchaseReturnKind ||
            (kind == stockReceiptKind && !valuation.rule.plainPurchases))
            held.purchases.push_back(purchaseOf(row));
    }
    // No value is not the same as zero: opening() then turns to the opening document, while
    // closing() takes zero.
    if (stock.isEmpty()) return {};
    RecordsByKey cards("Select MaterialCode,M2 From Material", u"MaterialCode");
    Amount sum;
    for (auto [item, held] : stock.asKeyValueRange()) {
        if (isService(item)) continue;
        // The order counts: returns are taken back and receipts priced before the last purchase is
        // looked up among what remains.
        takeBackPurchases(held.purchases, kinds);
        priceReceipts(held.purchases);
        const int last = latestInput(held.purchases, pricing);
        const Amount price = last >= 0                       ? held.purchases[size_t(last)].price
                             : valuation.rule.plainPurchases ? Amount()
                                                             : priceOfLaterOnes(valuation, item, evening);
        // A price of zero, also that of a plain purchase not found, gives way to the card. A count
        // of 8 at 105 adds 840; a negative count lowers the sum.
        sum += held.count * (price.isZero() ? cards.amount(item, u"M2") : price);
    }
    return sum;
}

bool hasVouchersUpTo(const QString& date) {
    TZyQuery query = companyQuery();
    const QString first = query.ExecSQLScaler(
        sql("Select Min(SanadDate) As FirstDate From Documents Where SanadYear=%n", session().ActiveYear), "FirstDate");
    // Compared as texts, which works because the dates are written from year to day with leading
    // zeros.
    return first <= date;
}

}  // namespace

// Differs from closesByCosting() in the moving average alone, so a statement may open by one route
// and close by the other.
bool StockValuation::opensByCosting() const {
    return costsItemByItem(method) &&
           (method != movingAverageMethod || rule.opening != OpeningStock::DocumentAndMovements);
}

bool StockValuation::closesByCosting() const {
    return costsItemByItem(method) && (method != movingAverageMethod || rule.closesAtAverage);
}

Amount StockValuation::opening(const QString& store) const {
    if (!opensByCosting()) {
        // A start on 1402/02/02 asks for the stock on the evening of 1402/02/01. Without a start
        // there is no evening to ask for.
        const auto value = period.hasStart() ? atLastPurchasePrices(*this, dayBefore(period.from)) : std::nullopt;
        return value ? *value : openingDocument(conditionOnStock(*this));
    }
    // Stands before any real date, so nothing precedes it.
    const QString start = period.hasStart() ? period.from : QStringLiteral("0000/00/00");
    // Passes the start itself, since this function takes the value before a date and needs no day
    // before.
    if (rule.opening == OpeningStock::DocumentAndMovements)
        return costOfAllItems(openingCaption, store, GetStockFifoValueBeforeDate, start, method);

    // dayBefore is kept for real dates; the zero date is passed on unchanged.
    const QString eve = period.hasStart() ? dayBefore(start) : start;
    const bool prefersDocument = rule.opening == OpeningStock::DocumentOrDayBefore || method == movingAverageMethod;
    // The document stands for the opening only while no voucher of the year lies before the start.
    // After that the stock has moved, and it is costed on the eve.
    if (prefersDocument && (!period.hasStart() || !hasVouchersUpTo(eve)))
        return openingDocument(store.isEmpty() ? QString() : sql("AnbarColCode=%s", store));
    return costOfAllItems(openingCaption, store, GetStockFifoValue, eve, method);
}

Amount StockValuation::closing(const QString& store) const {
    // An open end sorts after every date, so all movements count.
    const QString evening = period.to.isEmpty() ? QStringLiteral("9999/99/99") : period.to;
    if (!closesByCosting()) return atLastPurchasePrices(*this, evening).value_or(Amount());
    return costOfAllItems(closingCaption, store, GetStockFifoValue, evening, method);
}

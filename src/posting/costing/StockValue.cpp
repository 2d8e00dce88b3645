#include "posting/costing/StockValue.h"

#include "catalog/DmHesab.h"
#include "catalog/FormInfo.h"
#include "catalog/tokens/DateParts.h"
#include "posting/costing/MovementReader.h"
#include "posting/costing/StockCost.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

using CostRoutine = QString (*)(const QString&, const QString&, const QString&, const QString&, const QString&, double,
                                const QString&);

constexpr char lastPriceMode = '2', averageMode = '3';

struct StockQuery {
    const char* table;
    const char* condition;  // beside item, year and date
    const char* order;
    CostRoutine cost;
    char mode;
    bool multiplied = true;  // value of the stock, else the cost of one unit
};

constexpr StockQuery invoiceStock{"FactorRow", " And Stype<>37", "FactorDate,-AType,FactorNum,FacCode", CalcFifoCost,
                                  '1'};
constexpr StockQuery unitOfStock{
    "FactorRow", " And Stype<>37", "FactorDate,-AType,FactorNum,FacCode", CalcFifoCost, '1', false};
constexpr StockQuery secondStock{"FactorInfoGha", "", "SanadYear,FactorDate,FactorId", CalcFifoCostGha, '1'};
constexpr StockQuery secondStockAverage{"FactorInfoGha", "", "SanadYear,FactorDate,FactorId", CalcFifoCostGha,
                                        averageMode};

QString inputKinds() {
    return ResolvePlaceholder(QStringLiteral("[InputType]"));
}
QString exitKinds() {
    return ResolvePlaceholder(QStringLiteral("[ExitType]"));
}

// Price columns by their number; any other number names none, and the costing says so.
QString costOutput(int priceKind, int known) {
    static const QStringList columns{QStringLiteral("Fi"), QStringLiteral("FiTamam"), QStringLiteral("Mavad")};
    return u'*' + (priceKind >= 0 && priceKind < known ? columns[priceKind] : QString()) + QStringLiteral("*10");
}

// Returned goods come in, too, but at the price that they were sold for.
QString purchaseKinds() {
    return "11-14-" + ResolvePlaceholder(QStringLiteral("[LastFiii]"));
}

QString rounded(Amount value) {
    return FormatRoundNumber(WithDecimals, value.toDouble());
}

QString storeSwitch(const QString& store) {
    return store.isEmpty() ? QString() : u'@' + store;
}

QString ofStore(const QString& store) {
    return store.isEmpty() ? QString() : sql(u" And AnbarColCode=%s", store);
}

// Goods that left before they came cost what the arrivals do that settle them: beyond those, no unit is asked for.
double unitsToPrice(Amount stock) {
    return std::max(stock, Amount()).toDouble();
}

QString stockValue(const StockQuery& query, const QString& item, const QString& date, const QString& costs,
                   const QString& inTypes, const QString& outTypes, const QString& store) {
    // Worded as the costing words it: where both need the same movements, they are read once.
    const CostingScope readsOnce;
    MovementSource source;
    source.table = QLatin1String(query.table);
    source.condition = sql(u"MaterialCode=%s And FactorDate<=%s And SanadYear=%n", item, date, session().ActiveYear) +
                       QLatin1String(query.condition) + ofStore(store);
    source.order = QLatin1String(query.order);
    source.priceColumn = costs.section(u'*', 1, 1);
    source.purchaseKind = costs.section(u'*', 2, 2);
    const Amount count = stockCount(loadMovements(source)->movements, KindList(inTypes), KindList(outTypes));
    const QString mode = QLatin1Char(query.mode) + storeSwitch(store);
    const QString unitCost = query.cost(mode, date, item, query.mode == lastPriceMode ? purchaseKinds() : inTypes,
                                        outTypes, unitsToPrice(count), costs);
    return count.text() + u';' + (query.multiplied ? rounded(Amount(CleanTextToReal(unitCost)) * count) : unitCost);
}

QString invoiceStockValue(StockQuery query, const QString& item, const QString& date, int priceKind,
                          const QString& store) {
    const bool namesColumn = priceKind == 0 || priceKind == 1;
    if (!namesColumn) query.mode = priceKind == 3 ? averageMode : lastPriceMode;
    return stockValue(query, item.trimmed(), date, costOutput(namesColumn ? priceKind : 0, 2), inputKinds(),
                      exitKinds(), store.trimmed());
}

}  // namespace

int chosenPriceKind() {
    return int(CleanTextToInt64(ResolvePlaceholder(QStringLiteral("[FiExecute]"))));
}

QString GetStockFifoValue(const QString& materialCode, const QString& date, int priceKind, const QString& store) {
    return invoiceStockValue(invoiceStock, materialCode, date, priceKind, store);
}

QString GetStockFifoValueAllStores(const QString& materialCode, const QString& date, int priceKind) {
    return invoiceStockValue(unitOfStock, materialCode, date, priceKind, {});
}

QString GetStockFifoValueGha(const QString& materialCode, const QString& date, int priceKind, const QString& inTypes,
                             const QString& outTypes, const QString& store) {
    return stockValue(secondStock, materialCode, date, costOutput(priceKind, 3), inTypes, outTypes, store.trimmed());
}

QString GetStockFifoValueGha3(const QString& materialCode, const QString& date, int priceKind, const QString& inTypes,
                              const QString& outTypes, const QString& store) {
    return stockValue(secondStockAverage, materialCode, date, costOutput(priceKind, 3), inTypes, outTypes,
                      store.trimmed());
}

QString GetStockFifoValueBeforeDate(const QString& materialCode, const QString& date, int priceKind,
                                    const QString& store) {
    TZyQuery& query = DmHesab().QryTmpSubject;
    const QString ofItem = sql(u" Where MaterialCode=%s And SanadYear=%n", materialCode, session().ActiveYear);
    query.ExecSQL(QStringLiteral("Select Sum(FCount) As B1,Sum(Price) As B2 From FactorRow") + ofItem +
                  QStringLiteral(" And AType=14") + ofStore(store));
    const Amount opening(query.number(u"B1")), openingValue(query.number(u"B2"));

    MovementSource source;
    source.table = QStringLiteral("FactorInfo");
    source.condition = ofItem.mid(7) + sql(u" And AType<>14 And FactorDate<%s", date) + ofStore(store);
    source.order = QStringLiteral("SanadYear,FactorDate,FactorId");
    const auto moved = loadMovements(source);
    const Amount count = opening + stockCount(moved->movements, KindList(inputKinds()), KindList(exitKinds()));
    if (moved->movements.empty()) return count.text() + u';' + rounded(opening.isZero() ? Amount() : openingValue);

    const QString unitCost = CalcFifoCost(u'1' + storeSwitch(store), dayBefore(date), materialCode, inputKinds(),
                                          exitKinds(), unitsToPrice(count), costOutput(priceKind, 2));
    return count.text() + u';' + rounded(Amount(CleanTextToReal(unitCost)) * count);
}

QString GetFifoPriceForCount(const QString& subjectCode, const QString& materialCode, const QString& date,
                             const QString& countText, const QString& inTypes, const QString& outTypes, int priceKind,
                             const QString& store) {
    const QString cost = CalcFifoCost(u'1' + storeSwitch(store.trimmed()) + u'#' + subjectCode, date, materialCode,
                                      inTypes, outTypes, CleanTextToReal(countText), costOutput(priceKind, 2));
    return rounded(Amount(CleanTextToReal(cost)));
}

QString GetStockAgeForCount(const QString& subjectCode, const QString& materialCode, const QString& date,
                            const QString& countText, const QString& inTypes, const QString& outTypes, int priceKind) {
    postingState().FifoStorageDays = 0;
    GetFifoPriceForCount(subjectCode, materialCode, date, countText, inTypes, outTypes, priceKind);
    return FormatRoundNumber(WithDecimals, postingState().FifoStorageDays);
}

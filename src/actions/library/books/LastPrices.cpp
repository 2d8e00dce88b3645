// While an invoice is typed: what its item last cost, last sold for, and last sold for to this very party.
#include "actions/Command.h"
#include "actions/engines/stock/LastPrice.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "session/Markers.h"
#include "toolkit/values/Texts.h"

namespace {

// Fills an invoice form's price fields for the item being typed. Two ways lead through the price
// history: showByKinds walks one list from the newest row back and hands each row to the group it
// fits, while showByConditions runs a query for each group with conditions from the call. Both
// read item and party through Asked, stop at once when the marker NoStockLookups is set, and name
// their groups by letters: K for the purchase, F for sales, FS for sales to this party. The third
// way, takeStoredPrice, ignores the history and copies a price from the item's record.
struct Asked {
    explicit Asked(const Call& call) {
        // The parameter holds names of fields, not values: for A-B-C the item is read from A, the
        // party from B and the detail from C.
        const Items names = itemsOf(call.p1, u"-");
        item = call.value(names[0]).trimmed();
        party = call.value(names[1]).trimmed();
        if (names.size() > 2) detail = call.value(names[2]).trimmed();
    }
    QString item, party;
    // Without a value when the call names no third field, which differs from a named field that is
    // empty: showByConditions then still filters by the empty code.
    std::optional<QString> detail;
};

void showRow(const Call& call, const PriceGroup& group, const TZyQuery& rows, const QString& priceColumn) {
    showLastPrice(call, group, lastPriceAt(rows, priceColumn));
    showDetailName(call, group, rows);
}

void showPurchase(const Call& call, const TZyQuery& rows) {
    // A purchase of kind 11 shows both prices if the form has a column for the second: Fi in the
    // usual place and FiTamam in a field of its own. Otherwise the kind decides on a single price.
    const bool showsBoth = CleanTextToInt64(call.p2) == 11 && call.form.MasterColumn.ColumnByName(u"KLastFiTamam");
    showRow(call, {.letters = "K", .inRow = true}, rows, showsBoth ? "Fi" : priceColumnOfKind(call.p2));
    if (!showsBoth) return;
    for (const char* name : {"Main.KLastFiTamam", "Master.KLastFiTamam"}) call.setValue(name, rows.text(u"FiTamam"));
}

void showOpeningStock(const Call& call, const QString& letters, const QString& item) {
    // The oldest row of the opening stock, limited to one.
    const TZyQuery oldest =
        priceHistory({.item = item, .condition = ofOpeningStock, .most = 1, .order = "FactorDate,FacCode"});
    LastPrice opening = lastPriceAt(oldest, priceColumnOfKind(call.p2));
    // Replaces the party's name, since an opening stock was bought from nobody.
    opening.party = openingStockText();
    showLastPrice(call, {.letters = letters, .inRow = true}, opening);
}

void showByKinds(Call& call) {
    if (isSet(Marker::NoStockLookups)) return;
    const Asked asked(call);
    const QString detail = asked.detail.value_or(QString()), salePrice = priceColumnOfKind(call.p3);
    const qint64 purchaseKind = CleanTextToInt64(call.p2), saleKind = CleanTextToInt64(call.p3);
    // Cleared before the search, so a group for which nothing is found doesn't keep the previous
    // item's price.
    clearLastPrices(call, true);
    TZyQuery rows = priceHistory({.item = asked.item,
                                  .condition = sql("SType=1 And AType In (%n,%n)", purchaseKind, saleKind),
                                  .order = "FactorDate Desc,FactorNum Desc,FacCode Desc"});
    // A form that doesn't show the sale before last starts with that group marked as found;
    // otherwise the loop would read on for a row that nobody sees.
    bool hasSale = false, hasSaleBefore = !showsSaleBefore(call), hasPurchase = false, hasOwnSale = false;
    for (; !rows.atEnd() && !(hasSale && hasSaleBefore && hasPurchase && hasOwnSale); rows.next()) {
        const bool isSale = rows.integer(u"AType") == saleKind;
        const bool isParty = rows.text(u"SubjectCode").trimmed() == asked.party;
        const bool isDetail = rows.text(u"SubjectFreeCode").trimmed() == detail;
        // A sale to others is one to another detail account if a detail is given, else one to
        // another party. With sales to P, Q and P, newest first, and P asked for, Q's sale goes to
        // F, the older one of P to F with 1, and the newest to FS.
        if (isSale && !hasSale && !(detail.isEmpty() ? isParty : isDetail)) {
            hasSale = true;
            showRow(call, {.letters = "F", .inRow = true}, rows, salePrice);
        } else if (isSale && hasSale && !hasSaleBefore) {
            hasSaleBefore = true;
            showRow(call, {"F", "1"}, rows, salePrice);
        } else if (!hasPurchase && rows.integer(u"AType") == purchaseKind) {
            hasPurchase = true;
            showPurchase(call, rows);
        }
        // Stands apart from the chain above, because one row can be the sale before and the
        // party's own last sale at once.
        if (isSale && !hasOwnSale && isParty && (detail.isEmpty() || isDetail)) {
            hasOwnSale = true;
            showRow(call, {.letters = "FS", .inRow = detail.isEmpty()}, rows, salePrice);
        }
    }
    // The opening stock stands in for what wasn't found: for the purchase with purchase kind 11,
    // for the sale with purchase kind 9.
    if (!hasPurchase && purchaseKind == 11) showOpeningStock(call, "K", asked.item);
    if (!hasSale && purchaseKind == 9) showOpeningStock(call, "F", asked.item);
}

struct ConditionRule {
    const char* priceColumn = "Fi";
    bool namesCurrency = false;
};

void showByConditions(Call& call, const ConditionRule& rule) {
    if (isSet(Marker::NoStockLookups)) return;
    const Asked asked(call);
    const auto show = [&](const QString& letters, const TZyQuery& rows, const LastPrice& last) {
        showLastPrice(call, {letters}, last);
        if (rule.namesCurrency) call.setValue("Master." + letters + "EN", rows.text(u"ExchangeName"));
    };
    const auto showNewest = [&](const QString& letters, const TZyQuery& rows) {
        // Without a row the fields are left as they are; this way of searching clears nothing
        // beforehand.
        if (rows.recordCount() == 0) return;
        LastPrice last = lastPriceAt(rows, rule.priceColumn);
        // A row whose number is 0 is labelled as opening stock instead of with a party.
        if (CleanTextToInt64(last.number) == 0) last.party = openingStockText();
        show(letters, rows, last);
    };
    showNewest("K", priceHistory({asked.item, call.p2, 1}));
    // Two rows are asked for: the first gives the last sale, the second the one before.
    TZyQuery sales = priceHistory({asked.item, call.p3, 2});
    showNewest("F", sales);
    if (showsSaleBefore(call)) {
        sales.last();
        // With a single sale, last() stands on that same row, so the count must be 2; otherwise an
        // empty price is shown rather than the same sale twice.
        showLastPrice(call, {"F", "1"}, sales.recordCount() == 2 ? lastPriceAt(sales, rule.priceColumn) : LastPrice());
    }
    // The parentheses hold the call's condition together, so an Or in it can't let in sales to
    // other parties.
    QString own = sql("(%c) And SubjectCode=%u", call.p3, asked.party);
    if (asked.detail) own += sql(" And SubjectFreeCode=%u", *asked.detail);
    const TZyQuery ownSales = priceHistory({asked.item, own, 1});
    // Shown without testing for rows, unlike the groups above.
    show("FS", ownSales, lastPriceAt(ownSales, rule.priceColumn));
}

struct StoredPriceRule {
    const char* inBaseCurrency = "M3";
    bool pricesForeign = true;
};

void takeStoredPrice(Call& call, const StoredPriceRule& rule) {
    // The code 1 is the base currency; anything else, an empty field too, counts as foreign.
    const bool isForeign = call.value("Master.ExchangeCodeS").trimmed() != u"1";
    // A price that is already there is never overwritten.
    if ((isForeign && !rule.pricesForeign) || CleanTextToReal(call.value("Main.FiEx")) != 0) return;
    // The first parameter is needed for foreign currencies alone, so a command that doesn't price
    // them can leave it empty.
    const QString item = call.value(isForeign ? itemsOf(call.p1, u"-")[0] : "MaterialCode").trimmed();
    const QString column = isForeign ? "FiEx" : rule.inBaseCurrency;
    call.setValue("Main.FiEx", companyQuery().ExecSQLScaler(
                                   sql("Select %i From Material Where MaterialCode=%u", column, item), column));
}

constexpr auto byConditions = "item-party[-detail]; condition on purchases; condition on sales";

}  // namespace

extern const Commands lastPriceFunctions = {
    {"LastFiNewMain", In::Library, "item-party[-detail]; purchase kind; sale kind",
     "Shows the item's last purchase, its last two sales to others and its last sale to this party", showByKinds},
    {"LastFiP", In::Library, byConditions,
     "Shows the item's last purchase, its last two sales and its last sale to this party", with(showByConditions, {})},
    {"LastFiPAfg", In::Library, byConditions,
     "Shows the item's last purchase, its last two sales and its last sale to this party, priced in the invoices' "
     "currencies",
     with(showByConditions, {.priceColumn = "FiEx"})},
    {"LastFiMashin", In::Library, byConditions,
     "Shows the item's last purchase, its last two sales and its last sale to this party, priced in the invoices' "
     "currencies",
     with(showByConditions, {.priceColumn = "FiEx"})},
    {"LastFiPAfgEN", In::Library, byConditions,
     "Shows the item's last purchase, its last two sales and its last sale to this party, priced in the invoices' "
     "currencies, which it names",
     with(showByConditions, {.priceColumn = "FiEx", .namesCurrency = true})},
    {"LastFiKalaAfg", In::Library, "item-party", "An empty FiEx takes the item's sale price, or its foreign price",
     with(takeStoredPrice, {})},
    {"LastFiKalaAfgKharid", In::Library, "", "In the base currency an empty FiEx takes the item's purchase price",
     with(takeStoredPrice, {.inBaseCurrency = "M2", .pricesForeign = false})},
};

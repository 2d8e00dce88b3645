// A customer may have a price list of his own, such as the wholesale one (CustomerPrices among the views). He may also
// be named behind his goods, or put right: prices from a list follow him then, and the column FiList tells them from
// those that somebody has typed. Saved prices stay, and so does what an order has promised.
#include "forms/document/commands/prices/CustomerPrices.h"

#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/Options.h"
#include "catalog/PaperFields.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase savedOnesStay{
    u"قیمت‌های %1 با این برگه نمی‌خواند: سطرهای ذخیره‌شده قیمت خود را نگه می‌دارند",
    u"%1 has other prices: the saved rows keep theirs", u"أسعار %1 مختلفة: الأسطر المحفوظة تحتفظ بأسعارها"};

bool hasPriceLists() {
    return optionIs(u"UsePriceLists", u"yes");
}

using Prices = QHash<QString, Amount>;  // by item

// Reads the list prices of all items in the document with one query. An item that the customer's
// list lacks is missing from the hash, so callers can tell it from one that is listed; the usual
// price isn't filled in here, as customerPrice does.
Prices pricesOf(const DocumentCall& call, const QString& customer) {
    Prices prices;
    const QString items = itemCodeList(call);
    // Without items the condition would read "In ()", which SQL rejects.
    if (items.isEmpty()) return prices;
    TZyQuery listed = companyRecords(
        sql("Select MaterialCode,Price From CustomerPrices Where SubjectCode=%s And MaterialCode In (%c)", customer,
            items));
    for (; !listed.atEnd(); listed.next()) prices[listed.text(0).trimmed()] = amountOrZero(listed.text(1));
    return prices;
}

struct Cells {
    explicit Cells(GridTable& grid)
        : item(Column::byField(grid, u"MaterialCode")),
          price(Column::byField(grid, u"Fi")),
          listed(Column::byField(grid, u"FiList")),
          order(Column::byField(grid, goodsFrom::order)),
          key(Column::byField(grid, u"FacCode")) {}

    bool isSaved(int row) const { return !key.amount(row).isZero(); }
    bool isFromList(int row) const {
        // Neither a saved row nor one that came from an order is priced again, even if its price
        // equals FiList.
        if (isSaved(row) || !order.text(row).isEmpty()) return false;
        // A price is the list's as long as both cells agree: with 120 in Fi and FiList it follows
        // the customer, but once 115 is typed into Fi it stays. An empty Fi takes a list price
        // too, while an empty FiList marks nothing.
        return price.text(row).isEmpty() || (!listed.text(row).isEmpty() && listed.amount(row) == price.amount(row));
    }
    // Zero is stored as an empty cell, since isFromList takes an empty FiList to mean that no list
    // price is known.
    void list(int row, const Amount& amount) const { listed.set(row, amount.isZero() ? QString() : amount.text()); }

    const Column item, price, listed, order, key;
};

void tellSavedOnes(const DocumentCall& call, const Cells& cells, const Prices& prices) {
    const QString customer = call.header(u"SubjectCode"), former = call.savedHeader(u"SubjectCode");
    // Rows were saved under the former customer, so there is something to compare only when a
    // stored document is edited and its customer has changed.
    if (call.state.FactorMode != FmEditMode || customer == former) return;
    const Prices before = pricesOf(call, former);
    for (const int row : call.grid().dataRows()) {
        const QString item = cells.item.text(row);
        // Only a saved price that matches the former list and differs in the new one counts. With
        // 100 in the row and in the former list and 90 in the new one the user is told; a saved 95
        // was no list price and is passed over.
        if (!cells.isSaved(row) || cells.price.amount(row) != before[item] || before[item] == prices[item]) continue;
        // One message speaks for all rows, so the first match ends the search.
        return ShowAlert(savedOnesStay.text().arg(call.header(u"SubjectName")));
    }
}

void priceRows(const DocumentCall& call) {
    const Prices prices = pricesOf(call, call.header(u"SubjectCode"));
    const Cells cells(call.grid());
    bool hasChanged = false;
    for (const int row : call.grid().dataRows()) {
        const auto price = prices.constFind(cells.item.text(row));
        // The test for a missing item comes first, because the iterator must not be read at the
        // end. Such rows keep their price, and rows that already have the right one don't cause a
        // new computation.
        if (price == prices.cend() || !cells.isFromList(row) || *price == cells.price.amount(row)) continue;
        cells.list(row, *price);
        // Fi is copied from the FiList cell rather than from the amount, so that both hold the
        // same value and the row still counts as listed at the next change of customer.
        cells.price.set(row, cells.listed.text(row));
        hasChanged = true;
    }
    if (hasChanged) call.run("EachRow", "1");
    tellSavedOnes(call, cells, prices);
}

void takeCustomerPrice(const DocumentCall& call) {
    if (!hasPriceLists()) return;
    if (call.p1 == u"rows") return priceRows(call);
    const QString item = currentCell(call, u"MaterialCode").trimmed();
    // Only the list price of the current row is noted here; Fi is left as it is.
    if (!item.isEmpty())
        Cells(call.grid()).list(call.grid().currentRow(), customerPrice(call.header(u"SubjectCode"), item));
}

}  // namespace

Amount customerPrice(const QString& customer, const QString& item) {
    const auto priceIn = [&](const QString& statement) { return amountOrZero(companyRecords(statement).text(0)); };
    const Amount own = hasPriceLists() ? priceIn(sql("Select Price From CustomerPrices Where SubjectCode=%s And "
                                                     "MaterialCode=%s",
                                                     customer, item))
                                       : Amount();
    // A missing list price and a price of 0 both lead to M3 of the item.
    return own.isZero() ? amountOrZero(codeTableValue("Material", "M3", item)) : own;
}

// Must be called with the former customer, whose list explains the present prices. A row at 100
// whose item he had at 100 gets FiList 100, so that priceRows can replace it later; a row at 95
// gets no mark.
void notePricesOf(const DocumentCall& call, const QString& formerCustomer) {
    const Cells cells(call.grid());
    if (!hasPriceLists() || !cells.listed.exists()) return;
    const Prices prices = pricesOf(call, formerCustomer);
    for (const int row : call.grid().dataRows())
        if (prices.contains(cells.item.text(row)) && prices[cells.item.text(row)] == cells.price.amount(row))
            cells.list(row, cells.price.amount(row));
}

extern const Commands documentCustomerPriceCommands = {
    {"CustomerPrice", In::Documents, "[\"rows\"]",
     "FiList takes what the document's customer pays for the row's item; with \"rows\", all prices that came from a list "
     "follow him. Without price lists it does nothing",
     takeCustomerPrice},
};

// Commands that take a row's price from one of the item's price lists, which the sale kind chooses. A typed price
// normally stays while the row keeps its item.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "forms/document/commands/LookUps.h"
#include "session/Session.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Name of the list price for the sale kind. Kinds count from 1. A kind beyond the last list is overwritten with 1 in
// the window.
QString listOfKind(const Call& call, const QString& kindName, const Items& lists) {
    const qint64 kind = CleanTextToInt64(call.value(kindName));
    if (kind > lists.size()) call.setValue(kindName, "1");
    return lists[kind == 0 || kind > lists.size() ? 0 : kind - 1];
}

struct PriceRule {
    // in a grid without the column MaterialCodeTmp, a price in Fi keeps out a list price that goes into another column
    bool respectsFi = false;
    bool respectsGifts = false;  // a mark in Fc21 (free goods) keeps the list price out, as a typed price does
    bool emptyListClears = true;
};

// Prices the current row if its item replaces another one, or is new and has no price yet. A stored row without a price
// isn't priced for its saved item: the goods were given away. If that item comes back in place of a wrong one, so does
// the saved price. False: the grid lacks the column that keeps for which item a row was priced.
bool priceNewItem(const DocumentCall& call, const QString& price) {
    const int row = call.grid().currentRow();
    const Column pricedFor = Column::byName(call.grid(), u"MaterialCodeTmp");
    if (!pricedFor.exists()) return false;
    const QString item = Column::byName(call.grid(), u"MaterialCode").text(row), before = pricedFor.text(row);
    const QString typedOver = leftCell() && leftCell()->changed ? leftCell()->before.trimmed() : QString();
    const bool lacksPrice = !storedRowKey(call).isEmpty()
                                ? itemWasReplaced(call)
                                : amountOf(call, call.p2).isZero() || (!typedOver.isEmpty() && typedOver != item);
    if (before.isEmpty() ? lacksPrice : before != item) {
        const auto saved = savedGoods(call);
        if (saved && saved->item == item && sameName(call.p2, u"Fi"))
            call.setValue(call.p2, saved->price);
        else
            // A 0 in the price list is a missing price, and makes no free goods.
            call.setValue(call.p2, amountOrZero(price).isZero() ? QString() : price);
    }
    pricedFor.set(row, item);
    return true;
}

void takeListPrice(DocumentCall& call, const PriceRule& rule) {
    const Items kind = itemsOf(call.p1, u"-");
    const QString price = call.value(listOfKind(call, kind[0], itemsOf(call.p3, u",")));
    const QString giftMark = rule.respectsGifts ? currentCell(call, u"Fc21") : QString();
    if (giftMark.isEmpty() && priceNewItem(call, price)) return;
    if (kind.value(1) == u"0") return call.setValue(call.p2, price);

    const bool isPriced = !amountOf(call, call.p2).isZero() || !amountOrZero(giftMark).isZero() ||
                          (rule.respectsFi && !amountOrZero(currentCell(call, u"Fi")).isZero());
    if (isPriced && scriptState().ItemChangedFlag != 1) return;
    if (rule.emptyListClears || !price.isEmpty()) call.setValue(call.p2, price);
}

// Also where both are the same: the price of a supplier's bill is often the last one.
void forgetListPrice(const DocumentCall& call) {
    if (leftCell() && (leftCell()->changed || !typedKeys().text.isEmpty()))
        Column::byField(call.grid(), call.p1).set(call.grid().currentRow(), {});
}

constexpr auto priceForm = "sale kind[-0 to overwrite always]; price; list price of kind 1, of kind 2, …";

}  // namespace

extern const Commands documentListPriceCommands = {
    {"SetFi", In::Document, priceForm, "A row without a price, or with another item, takes the list price",
     with(takeListPrice, {.respectsFi = true, .emptyListClears = false})},
    {"SetFi", In::Document2 | In::QuickSale, priceForm,
     "A row without a price, or with another item, takes the list price", with(takeListPrice, {})},
    {"SetFiFc21", In::Document, priceForm,
     "A row without a price, or with another item, takes the list price, unless Fc21 marks free goods",
     with(takeListPrice, {.respectsFi = true, .respectsGifts = true})},
    {"TypedPrice", In::Document, "column of the list price",
     "As a step of the price's exit script: a price that the user has typed is none of the list, whose column is emptied",
     forgetListPrice},
};

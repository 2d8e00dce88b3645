// Goods that are sold for less than any price list has them, by a slip or a discount: where the shop wants that, the
// save asks once. What was saved or ordered for such a price already isn't asked about again: the lists may have risen
// since.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "catalog/PaperFields.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase belowLists{
    u"کمتر از لیست قیمت:\r%1\rهمین‌طور ذخیره شود؟ با «خیر» قیمت را اصلاح می‌کنید.",
    u"Below the price list:\r%1\rSave it so? With No you correct the price.",
    u"أقل من قائمة الأسعار:\r%1\rهل يحفظ هكذا؟ مع «لا» تصحح السعر."},
    ofItem{u"%1: %2 به جای %3", u"%1: %2, not %3", u"%1: %2 بدلا من %3"};

// Lowest price of each item in the lists that the shop uses. An item without any isn't there.
QHash<QString, Amount> lowestPrices(const DocumentCall& call) {
    const QStringList lists = optionIs(u"UsePriceLists", u"yes") ? QStringList{"M3", "M12", "M13"} : QStringList{"M3"};
    QHash<QString, Amount> lowest;
    const QString items = itemCodeList(call);
    if (items.isEmpty()) return lowest;
    TZyQuery prices =
        companyRecords(sql("Select MaterialCode,M3,M12,M13 From Material Where MaterialCode In (%c)", items));
    for (; !prices.atEnd(); prices.next())
        for (const QString& list : lists)
            if (const Amount price = amountOrZero(prices.text(list)); price > Amount()) {
                const QString item = prices.text(0).trimmed();
                lowest[item] = lowest.contains(item) ? std::min(lowest[item], price) : price;
            }
    return lowest;
}

Amount lessDiscount(const Amount& price, const QString& discount, const QString& goods) {
    const Amount off = amountOrZero(discount), sum = amountOrZero(goods);
    return off.isZero() || sum.isZero() ? price : (price - price * (off / sum)).rounded(2);
}

// What was agreed for the row's item before this save; nothing: it is new.
std::optional<Amount> agreedBefore(const DocumentCall& call, int row, const Column& item, const Column& price) {
    const StoredRows& stored = call.state.storedRows;
    if (call.state.FactorMode == FmEditMode && stored.storedItem(call.grid(), row) == item.text(row))
        return lessDiscount(amountOrZero(stored.storedCell(call.grid(), row, price.index())), call.savedHeader(u"T0"),
                            call.savedHeader(u"SumFactor"));
    const QString order = Column::byField(call.grid(), goodsFrom::order).text(row);
    if (order.isEmpty()) return {};
    const TZyQuery ordered = companyRecords(sql(
        "Select Min(Fi) From FactorRow Where SanadYear=%n And SType=1 And AType=%n And FactorNum=%n And MaterialCode=%s",
        session().ActiveYear, saleOrderKind, order, item.text(row)));
    return ordered.text(0).isEmpty() ? std::nullopt : std::optional(amountOrZero(ordered.text(0)));
}

void askBelowLists(DocumentCall& call) {
    if (!optionIs(u"WarnBelowList", u"yes")) return;
    const Column item = Column::byField(call.grid(), u"MaterialCode"), price = Column::byField(call.grid(), u"Fi"),
                 name = Column::byField(call.grid(), u"MaterialName");
    const QHash<QString, Amount> lists = lowestPrices(call);
    QStringList found;
    int first = 0;
    for (const int row : call.grid().dataRows()) {
        const Amount lowest = lists.value(item.text(row)),
                     paid = lessDiscount(price.amount(row), call.header(u"T0"), call.header(u"SumFactor"));
        if (paid >= lowest || paid >= agreedBefore(call, row, item, price).value_or(lowest)) continue;
        if (found.isEmpty()) first = row;
        found << ofItem.text().arg(name.text(row), FormatThousands(paid.text()), FormatThousands(lowest.text()));
    }
    const QString text = belowLists.text().arg(found.join(u'\r'));
    if (found.isEmpty() || call.state.typed.answered.contains(text)) return;
    if (confirm(text)) {
        call.state.typed.answered << text;
        return;
    }
    call.window.focusCell(QStringLiteral("Fi"), first);
    call.stop();
}

}  // namespace

extern const Commands documentLowPriceCommands = {
    {"AskBelowLists", In::Documents, "",
     "With the option WarnBelowList, asks whether goods may be sold for less than the lowest price of their lists, and "
     "stops unless they may",
     askBelowLists},
};

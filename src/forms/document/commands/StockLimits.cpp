// Commands about quantities beyond a store's stock. The user is told when he types one, and before a save for rows that
// came another way, such as those of an order. The options LimitFroosh and LimitFrooshAnbar say whether such goods may
// leave all the same.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DocumentKinds.h"
#include "catalog/codes/ServiceCodes.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/goods/NeverInStock.h"
#include "forms/document/saving/CodeChecks.h"
#include "forms/document/saving/StockSums.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/table/PastedList.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase goOn{
    u"\rادامه می‌دهید؟ با «خیر» یا Esc تعداد را اصلاح می‌کنید.",
    u".\rGo on? With No or Esc you correct it.", u".\rهل تتابع؟ مع «لا» أو Esc تصحح الكمية."},
    belowReorderLevel{u"«%1» از نقطه سفارش کمتر می‌شود: %2 می‌ماند",
                      u"\"%1\" falls below its reorder level: %2 left", u"«%1» يقل عن حد الطلب: يبقى %2"};

const QString accepted = QStringLiteral("Variable.BeyondStock");

// Whether goods beyond the stock are refused. In documents with one store for all rows, a second option can refuse them
// too.
bool isRefused(const QString& commonStore) {
    return optionIs(u"LimitFroosh", u"no") || (!commonStore.isEmpty() && optionIs(u"LimitFrooshAnbar", u"no"));
}

struct Need {
    QString store, item, name;
    Amount count;  // quantity of all rows with this item and store
    int row;       // last row with this item and store

    StockPlace place() const { return {store, item}; }
};

// Quantities that the document takes out, by item and store, and the stock for them. Services don't count.
class Needs {
public:
    // `commonStore`: name of the value with the store of all rows; "": each row has its own. `onlyItem`: reads the
    // stock of this item alone, since that of all rows takes long; "": of all.
    Needs(const DocumentCall& call, const QString& countField, const QString& commonStore, const QString& onlyItem = {})
        : m_call(call),
          m_refuses(isRefused(commonStore)),
          m_isOneStore(hasOneStore(call, commonStore.isEmpty() ? QStringLiteral("AnbarColCode") : commonStore)) {
        GridTable& grid = call.grid();
        const Column item = Column::byField(grid, u"MaterialCode"), name = Column::byField(grid, u"MaterialName"),
                     store = Column::byField(grid, u"AnbarColCode"), count = Column::byField(grid, countField);
        QHash<StockPlace, size_t> places;
        for (const int row : grid.dataRows()) {
            const QString code = item.text(row);
            if (code.isEmpty() || isService(code) || (!onlyItem.isEmpty() && code != onlyItem)) continue;
            Need need{placeOf(commonStore.isEmpty() ? store.text(row) : call.value(commonStore).trimmed()), code,
                      name.text(row), count.amount(row), row};
            const auto known = places.constFind(need.place());
            if (known == places.cend()) {
                places.insert(need.place(), m_needs.size());
                m_needs.push_back(need);
            } else {
                m_needs[*known].count += need.count;
                m_needs[*known].row = row;
            }
        }
        readStock();
    }

    const std::vector<Need>& all() const { return m_needs; }

    // Stock for this document, with what the stored document took already. That much the document may keep, even if the
    // stock is below 0 by now.
    Amount available(const Need& need) const {
        const Amount taken = m_taken[need.place()];
        return std::max(m_stock[need.place()] + taken, taken);
    }

    QString placeOf(const QString& store) const { return m_isOneStore ? placeInShop(store) : store; }

    // What all stores together will have of the item when the document is saved.
    Amount leftOf(const QString& item) const {
        Amount left;
        for (const auto* sums : {&m_stock, &m_taken})
            for (const auto& [place, sum] : sums->asKeyValueRange())
                if (place.second == item) left += sum;
        for (const Need& need : m_needs)
            if (need.item == item) left -= need.count;
        return left;
    }

private:
    void readStock() {
        if (m_needs.empty()) return;
        QStringList items;
        for (const Need& need : m_needs) items << sql("%s", need.item);
        const QString ofItems = sql("MaterialCode In (%c)", items.join(u','));
        addGoods(m_stock, m_isOneStore, "FCountSign", "FactorRow Where " + ofItems);
        const qint64 id = CleanTextToInt64(m_call.header(u"FactorId"));
        const TFormInfo& form = m_call.form;
        // The stock counts as if the document weren't stored: goods that it took out are there again, and goods that it
        // brought in, as a transfer does, are gone.
        if (id != 0)
            addGoods(m_taken, m_isOneStore, "Case When FCountSign>0 Then -FCountSign Else FCount End",
                     sql("FactorRow Where FactorId=%n And (%c Or FCountSign<>0) And %c", id,
                         kindCondition(form.SType, form.AType, form.VType), ofItems));
        const auto isBeyond = [&](const Need& need) { return need.count > available(need); };
        if (std::ranges::none_of(m_needs, isBeyond)) return;
        addUnbilledGoods(m_stock, m_isOneStore, ofItems);
        // A stock count of a later day may have found goods missing that this document takes out only now. Then it has
        // lowered the stock already. Where goods beyond the stock are refused, such counts are left out here, and the
        // save looks again after it has corrected them (StockGuard).
        if (!m_refuses) return;
        addGoods(m_stock, m_isOneStore, "-FCountSign",
                 sql("FactorRow Where SType=1 And AType In (%n,%n) And VType=1 And FactorDate>%s And %c",
                     stockReceiptKind, stockIssueKind, m_call.header(u"FactorDate"), ofItems));
    }

    const DocumentCall& m_call;
    const bool m_refuses, m_isOneStore;
    std::vector<Need> m_needs;
    StockSums m_stock, m_taken;
};

// Entry in the variable BeyondStock: this quantity may stand in this document. With it, the save doesn't ask again.
QString answerTo(const DocumentCall& call, const Need& need) {
    return call.header(u"FactorNum") + u' ' + need.store + u' ' + need.item + u' ' + need.count.text() + u'|';
}

bool wasAccepted(const DocumentCall& call, const Need& need) {
    return call.value(accepted).contains(answerTo(call, need));
}

void accept(const DocumentCall& call, const Need& need) {
    const QString before = call.value(accepted), number = call.header(u"FactorNum") + u' ';
    call.setValue(accepted, (before.startsWith(number) ? before : QString()) + answerTo(call, need));
}

QString beyondStock(const QString& commonStore) {
    return commonStore.isEmpty() ? messageText(messages::beyondStock) : beyondStore.text();
}

QString withWayOut(const QString& text, const QStringList& items, const QString& between = QStringLiteral(". ")) {
    const QString way = wayToServices(items);
    return way.isEmpty() ? text : text + between + way;
}

bool mayGoOn(const QString& text, const QStringList& items) {
    return confirmUsual(withWayOut(text + goOn.text(), items, QStringLiteral("\r")), {}, BoxIcon::Warning);
}

// Quantity before the user typed in the cell; "": none. If he typed nothing, it is the present one, but only in a saved
// row that still has its item.
QString quantityBefore(const DocumentCall& call) {
    const std::optional<LeftCell>& left = leftCell();
    if (left && left->changed) return left->before;
    return storedRowKey(call).isEmpty() || itemWasReplaced(call) ? QString() : call.value(call.p1);
}

void takeBack(const DocumentCall& call, const QString& before) {
    call.setValue(call.p1, before);
    call.view.keepCursor();
}

// Tells in passing that an item falls below its reorder level. Documents with one store for all rows are left out,
// since a transfer only moves goods between stores.
void tellReorderLevel(const DocumentCall& call, const Needs& needs, const Need& need) {
    if (!call.p2.isEmpty() || !leftCell() || !leftCell()->changed) return;
    const Amount level = amountOrZero(codeTableValue("Material", "M16", need.item)), left = needs.leftOf(need.item);
    if (!level.isZero() && left < level)
        ShowAlert(belowReorderLevel.text().arg(need.name, FormatThousands(left.text())));
}

struct WarningRule {
    bool inPassing = false;  // where goods beyond the stock are allowed: a notice instead of the question
};

// An accepted quantity isn't asked about again while the cursor only passes its cell.
void askBeyondStock(DocumentCall& call, const WarningRule& rule) {
    const Amount count = amountOf(call, call.p1);
    if (count.isZero() && call.p2.isEmpty() && optionIs(u"ZeroCount", u"no")) {
        if (wasClickedPast()) return;
        warn(call, countMissing);
        return takeBack(call, quantityBefore(call));
    }
    const QString item = currentCell(call, u"MaterialCode");
    if (item.isEmpty()) return;
    const auto askAboutAll = [&window = call.window, count = call.p1, store = call.p2] {
        QString ignored;
        window.ActionForm(QStringLiteral("AskRowsBeyondStock"), count, store, {}, ignored);
    };
    if (asksBehindList(askAboutAll)) return;
    const Needs needs(call, call.p1, call.p2, item);
    const QString store =
        needs.placeOf(call.p2.isEmpty() ? currentCell(call, u"AnbarColCode") : call.value(call.p2).trimmed());
    if (store.isEmpty() && optionIs(u"MultiAnbar", u"yes"))
        return;  // the row has no store yet, for instance because an unknown one was refused
    const auto need =
        std::ranges::find_if(needs.all(), [&](const Need& each) { return each.item == item && each.store == store; });
    if (need == needs.all().end()) return;
    const Amount available = needs.available(*need);
    if (need->count <= available) return tellReorderLevel(call, needs, *need);

    QString before = quantityBefore(call);
    // Scanned goods have a stock, so the message doesn't propose to give them a service's code.
    const auto told = [&] {
        return call.state.scans ? beyondStock(call.p2) : withWayOut(beyondStock(call.p2), {item});
    };
    if (isRefused(call.p2)) {
        warn(call, told());
        if (amountOrZero(before) > available - (need->count - count)) before.clear();
    } else if (rule.inPassing || call.state.scans) {
        accept(call, *need);
        return ShowAlertErr(told());
    } else {
        if (leftCell() && !leftCell()->changed && wasAccepted(call, *need)) return;
        if (mayGoOn(beyondStock(call.p2), {item})) return accept(call, *need);
    }
    takeBack(call, before);
}

void askRowsBeyondStock(DocumentCall& call, const WarningRule& rule) {
    const Needs needs(call, call.p1, call.p2);
    const bool refuses = isRefused(call.p2);
    // The save that follows goes by the same rule.
    if (refuses && call.state.stockCare == StockCare::Asks) call.state.stockCare = StockCare::Refuses;
    std::vector<Need> beyond;
    std::vector<int> rows;
    QStringList names, items;
    for (const Need& need : needs.all()) {
        if (need.count <= needs.available(need) || (!refuses && wasAccepted(call, need))) continue;
        beyond.push_back(need);
        rows.push_back(need.row);
        items << need.item;
        names << (need.name.isEmpty() ? need.item : need.name);
    }
    if (beyond.empty()) return;
    // The stock may only seem short because the item has got another code. Then the user is told of the code.
    if (const auto moved = refusedCode(call, rows)) return refuse(call, *moved);
    constexpr int most = 6;  // a long list may have hundreds
    if (names.size() > most) names = names.mid(0, most) << QStringLiteral("… (%1)").arg(names.size());
    const QString text = names.join(QStringLiteral(" - ")) + QStringLiteral(": ") + beyondStock(call.p2);
    if (refuses) return refuse(call, {withWayOut(text, items), call.p1, beyond.front().row});
    if (rule.inPassing) return ShowAlertErr(withWayOut(text, items));
    if (mayGoOn(text, items)) {
        for (const Need& need : beyond) accept(call, need);
        return;
    }
    call.window.focusCell(call.p1, beyond.front().row);
    call.stop();
}

constexpr auto rowForm = "quantity; Master.field of a store that all rows share";

}  // namespace

extern const Commands documentStockLimitCommands = {
    {"AskBeyondStock", In::FullDocuments, rowForm,
     "Asks whether a quantity beyond the stock may stand; with LimitFroosh \"no\" it may not. The script goes on either "
     "way",
     with(askBeyondStock, {})},
    {"AskBeyondStock", In::QuickSale, rowForm,
     "Tells in passing of a quantity beyond the stock; with LimitFroosh \"no\" it may not stand",
     with(askBeyondStock, {.inPassing = true})},
    {"AskRowsBeyondStock", In::FullDocuments, rowForm,
     "Asks the same about all rows that weren't asked about, and stops unless they may stand",
     with(askRowsBeyondStock, {})},
    {"KeepStock", In::Documents, "",
     "The save or deletion that follows in the script asks before it takes an item's stock below zero; with LimitFroosh "
     "\"no\" it refuses",
     [](DocumentCall& call) { call.state.stockCare = isRefused({}) ? StockCare::Refuses : StockCare::Asks; }},
    {"AskRowsBeyondStock", In::QuickSale, rowForm,
     "Tells in passing of rows beyond the stock; with LimitFroosh \"no\" it stops",
     with(askRowsBeyondStock, {.inPassing = true})},
};

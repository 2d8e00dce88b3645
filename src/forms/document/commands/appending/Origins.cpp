// Keeps the links from rows to the orders, invoices and notes that their goods came from.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "catalog/codes/CustomersStore.h"
#include "forms/document/DocumentCall.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

class Origins {
public:
    explicit Origins(DocumentCall& call) : m_call(call) {}

    // Gives a row that was deleted and typed again the links of the stored row with the same item. Otherwise the order
    // would be open again, and goods that a customer had on consignment would still count as lying with him.
    void giveBack() {
        const QString id = m_call.header(u"FactorId");
        if (CleanTextToInt64(id) == 0) return;
        TZyQuery stored = companyQuery();
        if (stored.ExecSQL(sql(
                "Select MaterialCode,FC17,FC20,FC14,FC15,NoteParts,LineTaken,TakenFrom,Fi,AnbarColCode,AnbarColName,"
                "Case When AnbarColCode=%s And AType=%n And AnbarColCode In (Select c.AnbarColCode From CustomersStore "
                "c) Then 1 Else 0 End As IsConsigned From FactorRow Where FactorId=%n And (FC17>'' Or FC20>'' Or "
                "AnbarColCode=%s) Order By FacCode",
                customersStore, saleKind, id, customersStore)) == 0)
            return;

        std::vector<int> rows;
        for (const int row : m_call.grid().dataRows()) rows.push_back(row);
        QSet<int> found;  // stored rows (recNo) that are matched to a row of the grid already
        for (const Likeness wanted : {Kept, AtItsPrice, OfItsItem})
            for (stored.first(); !stored.atEnd(); stored.next()) {
                if (found.contains(stored.recNo())) continue;
                const auto row = std::ranges::find_if(rows, [&](int each) { return isLike(each, stored, wanted); });
                if (row == rows.end()) continue;
                if (wanted != Kept) giveBackTo(*row, stored);
                found << stored.recNo();
                rows.erase(row);
            }
    }

    // Clears a row's link to an order or to notes that don't have the row's item.
    void dropStrange() {
        for (const int row : m_call.grid().dataRows()) {
            const QString number = order.text(row), list = notes.text(row);
            if (!number.isEmpty() && isStrange(row, ordered(number)))
                for (const QStringView field :
                     {goodsFrom::order, orderLine::ordered, orderLine::delivered, orderLine::left})
                    column(field).set(row, {});
            if (!list.isEmpty() && isStrange(row, noted(list)))
                for (const QStringView field : {QStringView(goodsFrom::papers), QStringView(u"NoteParts")})
                    column(field).set(row, {});
        }
    }

private:
    // How a row resembles a stored one. Kept: it still has the links. Otherwise it was typed again, with the same price
    // or only with the same item.
    enum Likeness { Kept, AtItsPrice, OfItsItem };

    bool isLike(int row, const TZyQuery& stored, Likeness wanted) const {
        const auto has = [&](const Column& cells, QStringView field) {
            return cells.text(row) == stored.text(field).trimmed();
        };
        if (!has(item, u"MaterialCode")) return false;
        const bool hasAll = has(order, goodsFrom::order) && has(notes, goodsFrom::papers),
                   isConsigned = stored.boolean(u"IsConsigned");
        if (wanted == Kept)
            return hasAll && has(column(u"LineTaken"), u"LineTaken") && (!isConsigned || has(store, u"AnbarColCode"));
        const bool isNew = m_call.state.storedRows.storedItem(m_call.grid(), row).trimmed() != item.text(row),
                   hasNone = order.text(row).isEmpty() && notes.text(row).isEmpty(),
                   hasProposedStore = store.text(row).isEmpty() ||
                                      store.text(row) == optionText(u"DefaultAnbar").trimmed() ||
                                      store.text(row) == m_call.grid().column(store.index()).Default.trimmed(),
                   lostItsLine = hasAll && !hasNone &&
                                 column(u"LineTaken").text(row).isEmpty();  // a change of the item has emptied it
        return (lostItsLine || (isNew && hasNone && (!isConsigned || hasProposedStore))) &&
               (wanted == OfItsItem || column(u"Fi").amount(row) == amountOrZero(stored.text(u"Fi")));
    }

    void giveBackTo(int row, const TZyQuery& stored) {
        for (const QString& field : StoredRows::origins) column(field).set(row, stored.text(field));
        if (stored.boolean(u"IsConsigned"))
            for (const QString field : {"AnbarColCode", "AnbarColName"}) column(field).set(row, stored.text(field));
        for (const QString field : {"LineTaken", "TakenFrom"})
            StoredRows::keep(m_call.grid(), row, field, stored.text(field));
    }

    Column column(QStringView field) const { return Column::byField(m_call.grid(), field); }

    // Whether the row's item isn't among `items`, those of its order or notes. Without any, as of a deleted order,
    // nobody knows.
    bool isStrange(int row, const QStringList& items) const {
        return !items.isEmpty() && !items.contains(item.text(row));
    }

    QStringList itemsWhere(const QString& condition) {
        const auto known = m_items.constFind(condition);
        if (known != m_items.constEnd()) return *known;
        QStringList items = companyQuery().ExecSQL(
            sql("Select Distinct MaterialCode From FactorRow Where %c", condition), "MaterialCode");
        for (QString& code : items) code = code.trimmed();
        return m_items[condition] = items;
    }

    // Items of the order or invoice with this number. Sales deliver orders of customers, purchases deliver orders to
    // suppliers, and returns come from invoices.
    QStringList ordered(const QString& number) {
        static const QHash<int, int> sources{{saleKind, saleOrderKind},
                                             {purchaseKind, supplierOrderKind},
                                             {saleReturnKind, saleKind},
                                             {purchaseReturnKind, purchaseKind}};
        return itemsWhere(sql("SanadYear=%n And SType=1 And AType=%n And FactorNum=%n", session().ActiveYear,
                              sources.value(m_call.form.AType), CleanTextToInt64(number)));
    }

    QStringList noted(const QString& list) {
        QStringList ids;
        for (const QString& id : list.split(u'-', Qt::SkipEmptyParts)) ids << sql("%n", CleanTextToInt64(id));
        return itemsWhere(sql("FactorId In (%c)", ids.join(u',')));
    }

    DocumentCall& m_call;
    const Column item = column(u"MaterialCode"), order = column(goodsFrom::order), notes = column(goodsFrom::papers),
                 store = column(u"AnbarColCode");
    QHash<QString, QStringList> m_items;  // items of orders, invoices and notes, by SQL condition
};

void keepOrigins(DocumentCall& call) {
    Origins origins(call);
    origins.dropStrange();
    origins.giveBack();
}

}  // namespace

extern const Commands documentOriginCommands = {
    {"KeepOrigins", In::Documents, "",
     "Rows that were deleted and typed again keep the order or note that the stored document had for their item; one that "
     "got an item which these don't have loses them",
     keepOrigins},
};

// The purchase price of an item (M2) is that of its newest purchase. Where none is left, the price comes back that the
// first one replaced.
#include "actions/Command.h"
#include "catalog/OwnQueries.h"
#include "forms/document/commands/LookUps.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// Condition on FactorRow r beside Material.
QString purchases(const DocumentCall& call) {
    return sql("r.SanadYear=%n And r.MaterialCode=Material.MaterialCode And r.SType=%n And r.AType=%n And r.Fi>0",
               session().ActiveYear, call.form.SType, call.form.AType);
}

QString codesIn(const QStringList& items) {
    QStringList quoted;
    for (const QString& item : items) quoted << sql("%s", item);
    return quoted.join(u',');
}

void noteItems(DocumentCall& call) {
    const QString typed = itemCodeList(call);
    const QString stored = sql("Select MaterialCode From FactorRow Where FactorId=%n", call.header(u"FactorId"));
    const QString items =
        sql("MaterialCode In (%c)%c", stored, typed.isEmpty() ? QString() : sql(" Or MaterialCode In (%c)", typed));
    const auto codes = [&](const QString& condition) {
        return companyQuery().ExecSQL(sql("Select MaterialCode From Material Where (%c)%c", items, condition),
                                      "MaterialCode");
    };
    call.state.bought = codes({});
    call.state.firstBought =
        codes(sql(" And Not Exists (Select r.FacCode From FactorRow r Where %c)", purchases(call)));
}

void takePrices(DocumentCall& call) {
    const QStringList items = std::exchange(call.state.bought, {}), first = std::exchange(call.state.firstBought, {});
    if (items.isEmpty()) return;
    const QString ofItem = purchases(call),
                  isBought = sql("Exists (Select r.FacCode From FactorRow r Where %c)", ofItem);
    TZyQuery goods = companyQuery();
    sqlserver::Transaction transaction(*goods.connection());
    if (!first.isEmpty())
        goods.RunSQL(sql("Update Material Set PriceBefore=IsNull(M2,0) Where MaterialCode In (%c) And %c",
                         codesIn(first), isBought));
    goods.RunSQL(
        sql("Update Material Set M2=(Select Top 1 r.Fi From FactorRow r Where %c Order By r.FactorDate Desc,"
            "r.FactorNum Desc,r.Fi Desc) Where MaterialCode In (%c) And %c",
            ofItem, codesIn(items), isBought));
    QStringList known;
    for (const QString& item : items)
        if (!first.contains(item)) known << item;
    if (!known.isEmpty())
        goods.RunSQL(
            sql("Update Material Set M2=PriceBefore,PriceBefore=Null Where MaterialCode In (%c) And "
                "PriceBefore Is Not Null And Not %c",
                codesIn(known), isBought));
    transaction.commit();
}

}  // namespace

extern const Commands documentPurchasePriceCommands = {
    {"NoteItems", In::Document, "", "Notes the items of the document, stored and typed, for TakePurchasePrices",
     noteItems},
    {"TakePurchasePrices", In::Document, "",
     "M2 of the noted items takes the price of the newest purchase that is left, or the one before the first",
     takePrices},
};

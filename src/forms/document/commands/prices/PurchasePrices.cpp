/*
 * Compares the newest purchase of each noted item before and after a save or deletion, and updates
 * M2 in Material where the two differ. noteItems() leaves the first state in call.state.bought,
 * and takePurchasePrices() runs the same query again and compares. The note must therefore be
 * taken before the rows change, or both states are equal and no price moves. PriceBefore keeps the
 * M2 from before the first purchase.
 */
#include "forms/document/commands/prices/PurchasePrices.h"

#include "actions/Command.h"
#include "catalog/OwnQueries.h"
#include "forms/document/commands/LookUps.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// SQL condition for rows `r`: this year's purchases of the item in the outer query's record of Material.
QString purchases(const DocumentCall& call) {
    // The condition names Material.MaterialCode, so it works just inside a subquery of a query on
    // Material. Rows without a price, such as free goods, don't count as purchases.
    return sql("r.SanadYear=%n And r.MaterialCode=Material.MaterialCode And r.SType=%n And r.AType=%n And r.Fi>0",
               session().ActiveYear, call.form.SType, call.form.AType);
}

// Newest purchase of each item this year, as its price and the id of its invoice; "": none.
QHash<QString, QString> newestPurchases(const DocumentCall& call, const QString& items) {
    QHash<QString, QString> newest;
    // Both subqueries below share this order, so that the price and the invoice id describe the
    // same purchase.
    const QString ofItem =
        sql("From FactorRow r Where %c Order By r.FactorDate Desc,r.FactorNum Desc,r.Fi Desc", purchases(call));
    TZyQuery goods = companyRecords(sql(
        "Select MaterialCode,(Select Top 1 r.Fi %c) As Newest,(Select Top 1 r.FactorId %c) As Invoice From Material "
        "Where %c",
        ofItem, ofItem, items));
    // An item without a purchase is kept with "", so that its first purchase shows up as a change.
    // A price of 1200 on invoice 57 becomes "1200 57".
    for (; !goods.atEnd(); goods.next())
        newest[goods.text(0)] = goods.text(1).isEmpty() ? QString() : goods.text(1) + u' ' + goods.text(2);
    return newest;
}

void noteItems(DocumentCall& call) {
    const QString typed = itemCodeList(call);
    // The stored items are needed as well: one whose row is deleted from the grid is no longer
    // typed, yet its newest purchase may change.
    const QString stored = sql("Select MaterialCode From FactorRow Where FactorId=%n", call.header(u"FactorId"));
    call.state.bought = newestPurchases(
        call,
        sql("(MaterialCode In (%c)%c)", stored, typed.isEmpty() ? QString() : sql(" Or MaterialCode In (%c)", typed)));
}

}  // namespace

// An unchanged newest purchase leaves the item's price alone, since somebody may have typed another.
void takePurchasePrices(const DocumentCall& call) {
    const QHash<QString, QString> before = call.state.bought;
    if (before.isEmpty()) return;
    QStringList codes;
    for (const QString& item : before.keys()) codes << sql("%s", item);
    const QHash<QString, QString> now = newestPurchases(call, sql("MaterialCode In (%c)", codes.join(u',')));
    QStringList changes;
    for (const auto& [item, purchase] : now.asKeyValueRange()) {
        // The invoice id takes part, so "1200 57" and "1200 61" differ, and M2 is written although
        // the price is the same.
        if (purchase == before.value(item)) continue;
        const QString old = before.value(item).section(u' ', 0, 0), price = purchase.section(u' ', 0, 0);
        // SQL evaluates both assignments on the old record, so M2 still gets PriceBefore although
        // the same statement clears it. In the other branch, PriceBefore likewise takes the M2
        // from before the purchase, with 0 for null, since null means that nothing is kept.
        if (price.isEmpty())
            changes << sql(
                "Update Material Set M2=Case When M2=%n Then PriceBefore Else M2 End,PriceBefore=Null "
                "Where MaterialCode=%s And PriceBefore Is Not Null",
                old, item);
        else
            changes << sql("Update Material Set %cM2=%n Where MaterialCode=%s",
                           old.isEmpty() ? "PriceBefore=IsNull(M2,0)," : "", price, item);
    }
    if (!changes.isEmpty()) companyQuery().RunSQL(changes.join(u'\n'));
}

extern const Commands documentPurchasePriceCommands = {
    {"NoteItems", In::Document, "",
     "Notes the items of the document, stored and typed. With its save or deletion their M2 takes the price of the newest "
     "purchase that is left, or the one before the first",
     noteItems},
};

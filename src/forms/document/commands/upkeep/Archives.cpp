// Commands that copy an invoice into an archive before it is cancelled. They don't delete the invoice: later steps of
// the script do.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "admin/tables/TableCopy.h"
#include "catalog/DmHesab.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

// Copies invoices and their rows from live tables into archive tables, as chosen by a condition
// from the script. Two commands take the table names from the script and copy through
// copyRecords(); only one of them stops the script when nothing was copied. The third has fixed
// tables and gives each invoice a new id, which it passes to the copies of the header and of the
// rows, all in one transaction.
constexpr Phrase nothingToCancel{u"امکان ابطال فاکتور وجود ندارد", u"The invoice can't be cancelled",
                                 u"لا يمكن إبطال الفاتورة"};
// Copies with ids of their own get higher ids than this. Other copies keep the invoice's id, which is lower.
constexpr qint64 archiveIdsFrom = 1'000'000'000;

int copyRecords(const Call& call, const QString& condition) {
    return archiveRows(DmHesab().connection(), call.p2.trimmed(), call.p3.trimmed(), condition);
}

void archiveShown(Call& call) {
    if (!mayChange(call, Right::Delete)) return;
    // A grid with three rows or more counts as filled, whatever its row 1 holds. With fewer, the
    // item code in row 1 decides.
    const bool isEmpty = call.grid().rowCount() <= 2 && Column::byName(call.grid(), u"MaterialCode").text(1).isEmpty();
    if (!isEmpty && copyRecords(call, call.form.ExpandSqlText(call.p1, false)) > 0) return;
    ShowInfoBox(nothingToCancel);
    // Ends the script here, so its later steps can't delete an invoice that has no copy.
    call.stop();
}

QString conditionWithKinds(const Call& call) {
    const Items items = itemsOf(call.p1, u",");
    // The parentheses hold the script's condition together: without them, an Or in it would let
    // records of other kinds through.
    return sql("(%c) And AType=%n And VType=%n", call.form.ExpandSqlText(items[0], false), items[1], items[2]);
}

void archiveOfKinds(Call& call) {
    // The number of copies isn't looked at, so the script goes on even if no record matched.
    if (mayChange(call, Right::Delete)) copyRecords(call, conditionWithKinds(call));
}

void archiveUnderOwnIds(Call& call) {
    if (!mayChange(call, Right::Delete)) return;
    const QString condition = conditionWithKinds(call);
    TZyQuery query = companyQuery();
    sqlserver::Transaction transaction(*query.connection());
    // The id is raised before each use. An archive with no id above the limit begins at
    // 1000000001, and one whose highest id is 1000000005 goes on with 1000000006.
    qint64 id = std::max<qint64>(archiveIdsFrom, query.MaxRecord("FactorEbt", "FactorId"));
    for (const QString& live : query.ExecSQL(sql("Select FactorId From Factor Where %c", condition), "FactorId")) {
        // This condition is used on Factor and on FactorRow, so the script may only name fields
        // that both tables have.
        const QString invoice = sql("%c And FactorId=%n", condition, live);
        // Header and rows must get the same new id, or the archived rows would no longer belong to
        // their invoice.
        const QString own = QString::number(++id);
        archiveRows(DmHesab().connection(), "Factor", "FactorEbt", invoice, own);
        archiveRows(DmHesab().connection(), "FactorRow", "FactorEbtRow", invoice, own);
    }
    transaction.commit();
}

}  // namespace

extern const Commands documentArchiveCommands = {
    {"FactorEbtal", In::FullDocuments, "condition; table; archive table",
     "Copies the records into the archive; stops when there are none, or the window has no rows", archiveShown,
     threePacked},
    {"FactorEbtalFrosh", In::Document, "condition,AType,VType; table; archive table",
     "Copies the records of those kinds into the archive", archiveOfKinds},
    {"FactorEbtalFrosh2", In::Document, "condition,AType,VType",
     "Copies invoices and rows into FactorEbt and FactorEbtRow, each copy under an id of its own", archiveUnderOwnIds},
};

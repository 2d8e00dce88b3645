// Functions that write into the books without a document window: balances, documents made from rows, invoices computed
// again or removed.
#include "actions/Command.h"
#include "actions/Script.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/saving/ClosedVouchers.h"
#include "actions/engines/stock/RecomputeInvoices.h"
#include "actions/library/Supervisor.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Scripts.h"
#include "pickers/GetDate.h"
#include "posting/Balances.h"
#include "posting/GridDocuments.h"
#include "posting/ScriptPosting.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/History.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

// The question's places are numbered because the languages order them differently: %1 is the
// count, %2 and %3 are the ends of the period.
constexpr Phrase noScript{u"اسکریپت %1 تعریف نشده است", u"There is no stored script %1", u"البرنامج النصي %1 غير معرف"},
    noInvoices{u"در این بازه فاکتور فروشی نیست", u"There is no sale invoice in this period",
               u"لا توجد فواتير بيع في هذه الفترة"},
    deleteInvoices{
        u"%1 فاکتور فروش از %2 تا %3 همراه با ردیف‌های سند آنها حذف شود؟",
        u"Sale invoices from %2 to %3: %1. Delete them with their voucher lines?",
        u"عدد فواتير البيع من %2 إلى %3: %1. هل تحذف مع أسطر قيودها؟"},
    deleted{u"%1 فاکتور حذف شد", u"Invoices deleted: %1", u"عدد الفواتير المحذوفة: %1"};

using DocumentSaver = void (*)(GridTable&, const GridDocumentKind&, const QString&, const QString&);
using ConsignmentSaver = void (*)(const GridTable&, const GridDocumentKind&, const GridDocumentKind&);

// Shared by the commands for share holdings and stock documents, which differ only in the saver
// bound to them. The grid isn't touched unless the user may insert.
void saveDocuments(Call& call, const DocumentSaver& save) {
    if (mayChange(call, Right::Insert))
        save(call.grid(), {yearOfNewDocuments(), call.p1, call.p2}, call.p3, leftPostingDate());
}

// The documents of the last run go, with the lines that they posted.
void saveConsignments(Call& call, const ConsignmentSaver& save) {
    // One argument carries two kinds: "1,2,3,4" means SType 1 with AType 2 and SType 3 with AType
    // 4.
    const Items kinds = itemsOf(call.p1, u",");
    // And binds tighter than Or, so the inner brackets are needed to hold both kinds to F2='*'.
    const QString posted =
        sql("F2='*' And (SType=%n And AType=%n Or SType=%n And AType=%n)", kinds[0], kinds[1], kinds[2], kinds[3]);
    const QString year = yearOfNewDocuments();
    // The lines posted by the last run are checked before the saver is called, since a voucher
    // that may not change must stop the whole save.
    if (mayChange(call, Right::Insert) && mayChangeLines(call, posted))
        save(call.grid(), {year, kinds[0], kinds[1]}, {year, kinds[2], kinds[3]});
}

// The script is looked up and split into steps once, before the transaction opens, and the same
// steps then run for each row. A missing script therefore ends the command with no row changed.
void recompute(Call& call) {
    if (!mayChange(call, Right::Edit)) return;
    const QString script = sharedScript(call.p3);
    if (script.isEmpty()) throw ScriptError(noScript.text().arg(call.p3));
    const Steps steps = scriptSteps(script, call.form);
    QString ignored;
    const auto computeRow = [&] { runScript(call.window, steps, libraryScripts, ignored); };
    // "1=1" takes every row of the chosen invoices. If none is met, no message appears.
    if (recomputeInvoices(call.form.ExpandSqlText(call.p1, true), "1=1", computeRow)) ShowAlert(phrases::recomputed);
}

// False: a voucher may not lose its lines, and nothing was deleted.
bool deleteWithLines(const Call& call, const QString& invoices) {
    // A voucher line belongs to an invoice when year, AType, SType and VType agree and its
    // MadrakNo is the invoice's FactorNum. The condition takes in all lines of each voucher so
    // found, by DocCode. It reads Factor each time it is used, so it finds nothing once the
    // invoices are gone.
    const QString lines =
        sql("DocCode In (Select d.DocCode From Documents d Join (Select * From Factor Where %c) f On "
            "d.SanadYear=f.SanadYear "
            "And d.AType=f.AType And d.SType=f.SType And d.VType=f.VType And d.MadrakNo=f.FactorNum)",
            invoices);
    // Asked before the transaction, so a refusal has nothing to undo.
    if (!mayChangeLines(call, lines)) return false;
    TZyQuery query = companyQuery();
    MirroredTransaction transaction(DmHesab().connection());
    // The copy has to come before the delete, which removes the very lines that the condition
    // selects.
    copyToHistory("Documents", lines, RowTarget::Company);
    DeleteDocument("Documents", lines);
    // Rows go before their invoices, because this condition finds them through Factor.
    query.RunSQL(sql("Delete From FactorRow Where FactorId In (Select FactorId From Factor Where %c)", invoices));
    query.RunSQL(sql("Delete From Factor Where %c", invoices));
    transaction.commit();
    return true;
}

// Nothing is deleted until the supervisor check, the right to delete, the choice of a period and
// the confirmation have all been passed. Cancelling either dialog stops the script, while a period
// without invoices just shows a message.
void deleteSales(Call& call) {
    if (!askedBySupervisor(call) || !mayChange(call, Right::Delete)) return;
    TFrmGetDate& period = FrmGetDate();
    // The form is shared, so its Tag is set for this use alone and put back on every way out.
    const QScopedValueRollback<int> numbers(period.Tag, TFrmGetDate::Sales);
    if (period.ShowForm() != AnswerYes) return call.stop();
    // Both ends of the period are included. The same condition serves the count in the question
    // and the delete, so they can't select by different rules.
    const QString invoices = sql("AType=%n And SanadYear=%n And FactorDate>=%s And FactorDate<=%s", saleKind,
                                 session().ActiveYear, period.TT1, period.TT2);
    const QString count = companyQuery().ExecSQLScaler(sql("Select Count(*) As N From Factor Where %c", invoices), "N");
    if (count == u"0") return ShowInfoBox(noInvoices);
    if (!confirm(deleteInvoices.text().arg(count, period.TT1, period.TT2))) return call.stop();
    if (deleteWithLines(call, invoices)) ShowAlert(deleted.text().arg(count));
}

}  // namespace

// Ties each script name to its place of use, parameters, description and function. Commands that
// share a function through with() differ in the saver they pass, so a change in saveDocuments or
// saveConsignments affects two commands at once.
extern const Commands bookFunctions = {
    {"Berooz", In::Library, "", "Brings the stored balance of every account up to date", [](Call&) { berooz(); }},
    {"BeroozWithNoeHesab", In::Library, "",
     "Brings the stored balance of every account up to date and hands the class of accounts down",
     [](Call&) { BeroozWithNoeHesab(); }},
    {"BeroozKala", In::Library, "", "Brings the stored quantity of every item up to date", [](Call&) { beroozKala(); }},
    {"SaveSahmRowNew",
     In::Library,
     "SType; AType; mode",
     "Stores the rows as documents of share holdings",
     with(saveDocuments, SaveGridToSahm),
     {2, 3, true}},
    {"SaveFactorRowNew",
     In::Library,
     "SType; AType; mode",
     "Stores the rows as stock documents",
     with(saveDocuments, SaveGridToFactor),
     {2, 3, true}},
    {"SaveFactorAmaniNew", In::Library, "SType,AType,SType,AType",
     "Stores the rows as consignments, one document an account", with(saveConsignments, SaveGridToAmaniFactorNew)},
    {"SaveFactorAmani", In::Library, "SType,AType,SType,AType", "Stores the rows as consignments, one document a row",
     with(saveConsignments, SaveGridToAmaniFactor)},
    {"TajdidMohasebatFast", In::Library, "condition on invoices; ; stored script",
     "Runs the script on every stored row of these invoices, then sums their profit", recompute},
    {"EmptyTableTeskol", In::Library, "", "Asks for a period and deletes its sale invoices with their voucher lines",
     deleteSales},
};

// Invoices as the records of a tabbed list: their state by their history, and deleting one with its voucher lines.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/payments/StoredPayments.h"
#include "catalog/OwnQueries.h"
#include "forms/list/commands/tabbed/RecordChanges.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase invoiceIsFinal{u"فاکتور قطعی شده است و امکان حذف آن نمی باشید",
                                u"The invoice is final and can't be deleted", u"الفاتورة نهائية ولا يمكن حذفها"};

// The first item has two meanings. As a key field it marks the current record's invoice, and three
// history rows then write FlagVaziat=1 while an empty history writes 0. With "1" as the third item
// it is a condition to look for, and the second item says which invoices get the mark.
void noteState(TabbedCall& call) {
    const Items items = commaItems(call.p1);
    TZyQuery query = companyQuery();
    const bool byConditions = items.value(2).trimmed() == u"1";
    // In the plain form the rows already loaded into the history grid are counted, not a fresh
    // query, so the history must belong to the current record when this runs.
    const bool begun = byConditions ? query.ExecSQL(sql("Select FactorId From Factor Where %c",
                                                        ResolveFormTokensInSql(call.form, items[0]))) > 0
                                    : call.history.count() > 0;
    const QString invoices =
        byConditions ? ResolveFormTokensInSql(call.form, items[1]) : sql("FactorId=%n", call.records.text(items[0]));
    query.RunSQL(
        sql("Update Factor Set FlagVaziat=%n,Vaziat=%u Where %c", int(begun), begun ? "تکمیل نشده" : "معوق", invoices));
}

// Both the invoice that the header names and those that the condition would delete.
bool meetsFinalInvoice(const Call& call, const QString& invoices) {
    // Supervisors skip both looks, so a final invoice doesn't stop them here.
    if (session().CurrentUserSupervisor == 1) return false;
    TZyQuery query = companyQuery();
    if (query.ExecSQL(sql("Select FactorKind From Factor Where FactorKind=1 And %c", invoices)) > 0) return true;
    const TFormInfo& form = call.form;
    // A form without a base table has nowhere to look up the header's number, so the first look
    // decides alone. The number counts only together with the year and the form's three types.
    return !form.BaseTable.trimmed().isEmpty() &&
           query.ExecSQL(sql("Select FactorKind From %c Where FactorKind=1 And SanadYear=%n And FactorNum=%n And "
                             "SType=%n And AType=%n And VType=%n",
                             form.BaseTable, session().ActiveYear, CleanTextToInt64(call.value("Master.FactorNum")),
                             form.SType, form.AType, form.VType)) > 0;
}

// Every question and refusal comes before changeRecords, because the change itself must open no
// dialog. The conditions are built once, so the lines that are checked are the lines that are
// deleted.
void deleteInvoice(TabbedCall& call) {
    const Items items = commaItems(call.p1);
    // The brackets keep an Or inside the year: "A=1 Or B=2" becomes "(SanadYear=…) And (A=1 Or
    // B=2)". Without them the second half would reach other years.
    const auto inYear = [&](const QString& condition) {
        return sql("(SanadYear=%n) And (%c)", session().ActiveYear, ResolveFormTokensInSql(call.form, condition));
    };
    const QString invoices = inYear(items[0]);
    if (!mayChange(call, Right::Delete)) return;
    if (meetsFinalInvoice(call, invoices)) return ShowInfoBox(invoiceIsFinal), call.stop();

    RecordGrid& source = items.value(2).trimmed() == u"1" ? call.history : call.records;
    // 0 stands for no receipt, also where the grid has no such field. Then `lines` stays empty: a
    // condition on voucher lines is ignored and only the invoice and its rows go.
    const qint64 receipt = source.has(u"RasidNum") ? source.number(u"RasidNum") : 0;
    QStringList lines;
    if (receipt != 0) lines << sql("RasidNum=%n", receipt);
    if (receipt != 0 && !items.value(1).trimmed().isEmpty()) lines << inYear(items[1]);
    for (const QString& condition : std::as_const(lines))
        if (const QString reason = whyLinesStay(condition); !reason.isEmpty()) return refuseClosedVoucher(call, reason);

    TZyQuery query = companyQuery();
    changeRecords(call, [&] {
        // Payments are released while the invoices that the condition matches still exist.
        releasePayments(invoices, false);
        // One condition serves both tables, so its fields, SanadYear included, must exist in each.
        // The rows go before their invoice.
        for (const char* table : {"FactorRow", "Factor"}) query.RunSQL(sql("Delete From %c Where %c", table, invoices));
        for (const QString& condition : std::as_const(lines)) DeleteDocument("Documents", condition);
    });
    call.host.ShowHistory();
}

void showVoucher(Call& call) {
    if (call.p1.isEmpty()) return;
    // "True-Master.Year" opens the voucher for editing and takes the year from the value
    // Master.Year. Any first part other than exactly "True" opens it without editing, and without
    // a second part the year stays empty.
    const Items mode = itemsOf(call.p3, u"-");
    services().vouchers->ShowForm({.FormName = call.p1,
                                   .SanadNum = call.grid().GetByName(call.p2, call.grid().currentRow()).trimmed(),
                                   .CanEdit = mode[0] == u"True",
                                   .Sal = mode.size() > 1 ? call.value(mode[1]) : QString()});
}

}  // namespace

// The right for UpdateFactor is checked by its entry through needs(), while deleteInvoice asks
// mayChange itself.
extern const Commands tabbedInvoiceCommands = {
    {"UpdateFactor", In::TabbedList, "key field; or: condition to look for, condition to update, 1",
     "Marks an invoice as outstanding, or as begun when it has a history", needs(Right::Any, noteState)},
    {"DelFactor", In::TabbedList, "condition[, condition on voucher lines[, 1 for the history's receipt]]",
     "Deletes invoices with their rows and voucher lines, unless they or the voucher are final", deleteInvoice},
    {"GoToSanad", In::TabbedList, "voucher form; number column; \"True\"[-year]", "Opens the row's voucher",
     showVoucher},
};

/*
 * Holds the steps that commands changing list records share: marking a record, making sure it
 * still exists, writing in a transaction and finding out whether a voucher forbids the change. A
 * command first asks for a reason why the voucher lines must stay, where an empty text means none,
 * and then passes its writes to changeRecords. That function checks the stored record, runs the
 * writes and commits, or reloads the list and passes the error on. The grids, the history position
 * and the state of a walk through several records belong to the call and are shared by these
 * functions.
 */
#include "forms/list/commands/tabbed/RecordChanges.h"

#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/saving/ClosedVouchers.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "forms/list/tabbed/ChequeColumns.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

// Edited leaves DelFlag alone and Deleted leaves EdtFlag alone, so a deleted record still tells
// that it was edited before; reviving a cheque operation relies on this. Any other mark clears
// both flags and the text.
FieldTexts marked(RecordMark mark) {
    if (mark == RecordMark::Edited) return {{"EdtFlag", "1"}, {"VazFlag", editedMark.toString()}};
    if (mark == RecordMark::Deleted) return {{"DelFlag", "1"}, {"VazFlag", deletedMark.toString()}};
    return {{"EdtFlag", "0"}, {"DelFlag", "0"}, {"VazFlag", ""}};
}

TZyQuery storedRecord(const TabbedCall& call) {
    static constexpr Phrase isGone{u"کاربر دیگری این رکورد را حذف کرده است", u"Another user has deleted this record",
                                   u"حذف مستخدم آخر هذا السجل"};
    const TZyQuery& shown = call.records.record();
    const sqlserver::ResultSet& rows = shown.rows();
    // The identity column finds the same row again in its table. A result that can't be edited or
    // has no such column can't be looked up, so the shown record is returned instead.
    for (int field = 0; rows.isEditable() && field < rows.columnCount(); ++field) {
        if (!rows.column(field).identity) continue;
        TZyQuery stored(shown.connection());
        if (stored.ExecSQL(
                sql("Select * From %c Where %i=%n", rows.tableName(), rows.column(field).name, shown.text(field))) == 0)
            throw ScriptError(isGone);
        return stored;
    }
    return shown;
}

// Each pair is "field:name of the value". Only number and currency columns have their separators
// stripped; a field without a column in the grid keeps its text as it is.
FieldTexts valuesToWrite(const TabbedCall& call, const QStringList& pairs) {
    FieldTexts values;
    for (const QString& pair : pairs) {
        if (pair.trimmed().isEmpty()) continue;
        const Items names = itemsOf(pair, u":");
        const TZyColumn* column = call.grid().ColumnByField(names[0]);
        const QString value = call.value(names[1]);
        const bool whole = column && (column->ColumnType == EtNumber || column->ColumnType == EtCurency);
        values.append({names[0], whole ? StripSeparators(value) : value});
    }
    return values;
}

void changeRecords(const TabbedCall& call, const std::function<void()>& change) {
    try {
        MirroredTransaction transaction(DmHesab().connection());
        // Called only for its error: if another user has deleted the record, it throws before
        // anything is written.
        if (call.records.count() > 0) storedRecord(call);
        change();
        transaction.commit();
    } catch (...) {
        call.tabs.walksRecords = false;  // the error ends the walk
        // The transaction has already left its scope uncommitted when this runs, so the reload
        // comes after it has ended.
        if (call.records.isOpen()) call.host.reloadRecords();
        throw;
    }
}

void readHistoryAgain(const TabbedCall& call) {
    // Holds the current row in RecNoVarR while the history is shown, and puts the former value
    // back afterwards, even if an error is thrown.
    const QScopedValueRollback place(call.tabs.RecNoVarR, call.history.row());
    call.host.ShowHistory();
}

// All four values are needed to name the lines; keyField says which of the record's fields is
// compared with IDCheck.
QString linesOfRecord(const TZyQuery& record, const QString& keyField) {
    return sql("AType=%n And SType=%n And VType=%n And IDCheck=%n", record.text(u"AType"), record.text(u"SType"),
               record.text(u"VType"), record.text(keyField.trimmed()));
}

QString whyVoucherStays(int number) {
    const QString closed = closedToPosting(activeVouchers(), number);
    return closed.isEmpty() ? whyHeld(number) : closed;
}

QString whyLinesStay(const QString& condition) {
    TZyQuery vouchers = companyRecords(sql("Select Distinct SanadYear,SanadNum From Documents Where %c", condition));
    for (; !vouchers.atEnd(); vouchers.next()) {
        // The year is checked first, because the voucher number is then looked up among the active
        // vouchers only. A condition that matches no line gives no reason, and the first reason
        // found ends the search.
        if (vouchers.integer(u"SanadYear") != session().ActiveYear.toInt()) return messageText(messages::voucherClosed);
        if (const QString reason = whyVoucherStays(vouchers.integer(u"SanadNum")); !reason.isEmpty()) return reason;
    }
    return {};
}

void refuseClosedVoucher(const TabbedCall& call, const QString& reason) {
    refuse(call, {.text = reason, .row = refusedRow(call), .title = messageText(messages::error)});
}

QString chequeNumber(const TabbedCall& call) {
    return call.records.has(u"F28") ? call.records.text(u"F28") : QString();
}

void tellRefusedCheques(const TabbedCall& call) {
    static constexpr Phrase notInThisState{u"این عملیات در وضعیت فعلی چک ممکن نیست: %1",
                                           u"The cheque's present state doesn't allow this operation: %1",
                                           u"حالة الشيك الحالية لا تسمح بهذه العملية: %1"};
    // The list is emptied as it is taken, so the same cheques aren't reported a second time.
    const QStringList cheques = std::exchange(call.tabs.refusedCheques, {});
    if (!cheques.isEmpty()) ShowInfoBox(notInThisState.text().arg(cheques.join(Phrase{u"، ", u", ", u"، "}.text())));
}

// Only a walk through several records has a row to point at; otherwise the result is 0.
int refusedRow(const TabbedCall& call) {
    return call.tabs.walksRecords ? call.records.row() : 0;
}

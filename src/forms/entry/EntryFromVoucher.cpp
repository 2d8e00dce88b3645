// Opening a data-entry window on what it has posted: the document behind a voucher line, or the newest one.
#include "actions/engines/handover/EntryFromLine.h"
#include "catalog/ActiveYear.h"
#include "catalog/Definition.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/ActionLog.h"
#include "forms/entry/EntryKind.h"
#include "forms/entry/EntryWindow.h"
#include "forms/entry/engines/PostedRows.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

// Loads the receipt first and then marks the window as opened from a voucher line, taking the
// three kinds from the same line of the voucher's grid.
void showStored(EntryCall& call, const EntryToShow& document) {
    const auto number = [&](QStringView name) {
        return int(CleanTextToInt64(document.Grid->GetByName(name, document.Row)));
    };
    showStoredDocument(call, number(u"RasidNum"));
    call.state.FlagRunSanad = true;
    // Rows may be added to a stored document unless the window is the one with tabs.
    call.grid().AdvOptions.setFlag(CanExtend, !call.entry.rules().hasTabs);
    call.form.ASType = number(u"ASType");
    call.form.VSType = number(u"VSType");
    call.form.VVType = number(u"VVType");
    WriteActionLog(call.form,
                   call.window.CanViewOnly ? QStringLiteral("نمایش اطلاعات") : QStringLiteral("ویرایش اطلاعات"));
}

}  // namespace

// Always modal: the line's fiscal year is the active one only until this returns, and the voucher is read anew then.
void ShowFromSanad(const EntryToShow& document) {
    // An unknown definition, or one whose type is no data entry, ends the call without a window.
    const std::shared_ptr<const Definition> stored = definition(document.ObjectId);
    const EntryProfile* profile = stored ? entryProfileOf(stored->object.ByName(u"Type").toInt()) : nullptr;
    if (!profile) return;
    // Declared before the window, so the flags get their old values back after the window has been
    // destroyed.
    const QScopedValueRollback flags(documentFlags());
    EntryWindow window(*profile);
    if (!window.openUnseen(document.ObjectId)) return;
    window.state.SanadNum = document.SanadNum;
    window.CanViewOnly = document.viewOnly;
    // Without a grid there is no line to read numbers from, and the window shows what its own load
    // event brought.
    if (document.Grid) window.withCall<EntryCall>([&](EntryCall& call) { showStored(call, document); });
    window.showModally();
}

// The owner is the caller. Null means that nothing is posted in the active year, or that the
// window or its document couldn't be opened.
std::unique_ptr<FormFrame> newestPostedRows(int objectId, const EntryProfile& profile) {
    const QString rasidNum = companyQuery().ExecSQLScaler(
        sql("Select Max(RasidNum) Newest From Documents Where %c", inActiveYear(sql("ObjectNum=%n", objectId))),
        "Newest");
    // Max over no records is NULL, which arrives here as a text without a number and so counts as
    // 0.
    if (rasidNum.toInt() == 0) return nullptr;
    const QScopedValueRollback flags(documentFlags());
    auto window = std::make_unique<EntryWindow>(profile);
    const auto showNewest = [&](EntryCall& call) { return showStoredDocument(call, rasidNum.toInt()); };
    // The document is loaded after the window has opened. If either step fails, the window is
    // destroyed here.
    return window->openUnseen(objectId) && window->withCall<EntryCall>(showNewest) ? std::move(window) : nullptr;
}

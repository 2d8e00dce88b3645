/*
 * Shows a voucher sheet in a form window and turns keys, clicks and calls from elsewhere into
 * commands on it. showVoucher() prepares the form, opens or starts a voucher, runs an optional
 * first step and only then shows the window. Whenever the sheet has opened a voucher it calls
 * voucherOpened(), which brings panels, badges, editors and focus into line with it. showFigures()
 * renews the totals, balance and status text as the cursor moves or a step ends. Steps that need a
 * VoucherCall go through run(), which refreshes the editors afterwards.
 */
#include "forms/voucher/VoucherWindow.h"

#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/editors/ZyMultiEdit.h"
#include "formbuilder/layout/HotKeys.h"
#include "forms/voucher/BalanceStrip.h"
#include "forms/voucher/StandIn.h"
#include "forms/voucher/VoucherKind.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QKeyEvent>

namespace {

const ScriptPolicy voucherScripts{.stopsByContinue = true, .reopensAtEnd = true, .referenceSteps = true};
const FormProfile voucherProfile{
    .profile = In::Voucher, .commands = voucherCommands, .scripts = &voucherScripts, .icon = "journal-text"};

constexpr Phrase newVoucher{u"سند جدید", u"New voucher", u"قيد جديد"},
    postedLine{u"این سطر از یک برگه آمده و در همان برگه اصلاح می‌شود",
               u"This line comes from a document and is changed there", u"هذا السطر من مستند ويُعدَّل فيه"},
    retiredLine{u"این سطر با اصلاح برگه باطل شده است", u"This line was cancelled when its document was changed",
                u"أُلغي هذا السطر عند تعديل مستنده"};

// In the order of VoucherState, though translateStates() finds an entry by its Persian word and
// leaves items it doesn't know as they are.
constexpr Phrase stateNames[] = {{u"موقت", u"Temporary", u"مؤقت"},
                                 {u"یادداشت", u"Draft", u"مسودة"},
                                 {u"بررسی شده", u"Checked", u"مدقق"},
                                 {u"قطعی", u"Final", u"نهائي"}};

// Newest first and not owned: the constructor enters each window and the destructor takes it out,
// so no pointer outlives its window.
QList<VoucherWindow*> windows;

// A definition keeps its pick lists in one language only.
void translateStates(TZyColumn& state) {
    for (QString& item : state.PickList)
        for (const Phrase& name : stateNames)
            if (sameWords(item, name.persian)) item = name.text();
}

}  // namespace

VoucherWindow::VoucherWindow() : FormFrame(voucherProfile), m_balance(new BalanceStrip(this)) {
    // Takes the key strip's place in the layout, which moves the key strip on by one.
    column().insertWidget(column().indexOf(&keyStrip()), m_balance);
    windows.prepend(this);
}

VoucherWindow::~VoucherWindow() {
    windows.removeOne(this);
}

VoucherWindow* VoucherWindow::onShow() {
    const auto found = std::ranges::find_if(windows, &QWidget::isVisible);
    return found == windows.end() ? nullptr : *found;
}

QString VoucherWindow::showForm(int objectId, const QString& number, const QString& onlyLooks) {
    // Only the exact text "True" makes the window view-only; an empty or different text leaves
    // editing to the user's rights.
    showVoucher(objectId, {.FormName = {}, .SanadNum = number, .CanEdit = onlyLooks != u"True"});
    return {};
}

void VoucherWindow::showVoucher(int objectId, const VoucherToShow& voucher,
                                const std::function<bool(VoucherCall&)>& first) {
    // Set before a voucher is opened, because startNew() and open() derive from it whether the
    // sheet is read-only.
    CanViewOnly = !voucher.CanEdit;
    if (objectId == standInId) takeDesign(FormInfo, standIn());
    if (!prepare(objectId, voucher.SanadNum, {})) return;
    // documentOf() takes this number for lines with SanadFound, so a value left by an earlier
    // window would lead to the wrong voucher.
    postingState().DocumentDetailSanadNum = 0;
    const int number = int(CleanTextToInt64(voucher.SanadNum));
    if (voucher.SanadNum.trimmed().isEmpty()) {
        const bool writes = voucher.CanEdit && UserAccess.CanInsert;
        // Without a number, whoever may insert gets a new voucher, and the last one isn't even
        // read. Others get the last voucher, or an empty sheet if the year has none.
        if (writes || !m_sheet.open(neighbourOf(0, Neighbour::Last))) m_sheet.startNew();
    } else if (!run([number](VoucherCall& call) { return goToVoucher(call, number); })) {
        return;
    }
    if (!voucher.DocCode.trimmed().isEmpty()) m_sheet.selectLine(voucher.DocCode);
    // The first step works on the voucher before the window is visible; if it answers false, the
    // window isn't shown at all.
    if ((!first || run(first)) && load()) showWindow();
}

bool VoucherWindow::run(const std::function<bool(VoucherCall&)>& step) {
    const bool done = withCall<VoucherCall>(step);
    // Also after a step that answered false, since it may have changed the sheet before it gave
    // up.
    refreshEditors();
    return done;
}

std::vector<ToolButton> VoucherWindow::toolButtons() const {
    const bool fromRight = isRightToLeft();
    return {{fromRight ? "chevron-right" : "chevron-left",
             {u"سند قبلی (Ctrl+PgUp)", u"Previous voucher (Ctrl+PgUp)", u"القيد السابق (Ctrl+PgUp)"},
             {"PriorSanad"}},
            {fromRight ? "chevron-left" : "chevron-right",
             {u"سند بعدی (Ctrl+PgDn)", u"Next voucher (Ctrl+PgDn)", u"القيد التالي (Ctrl+PgDn)"},
             {"NextSanad"}},
            Tools::find,
            Tools::help,
            {"printer", {u"چاپ", u"Print", u"طباعة"}, {"Print", FormInfo.PrintName}},
            {"file-earmark-spreadsheet",
             {u"خروجی Excel", u"Export to Excel", u"تصدير إلى Excel"},
             {"ExportExcel"},
             u"ExportExcel"},
            Tools::hotKeys};
}

// Without a definition there are no rights to give: the supervisor writes, the others look.
void VoucherWindow::adjustContext() {
    if (FormInfo.ObjectId == standInId && session().CurrentUserSupervisor == 1) UserAccess = {true, true, true, true};
}

void VoucherWindow::built() {
    if (FormInfo.ObjectId == standInId) {
        for (const StandInKey& key : standInKeys())
            if (const QString caption = key.caption.text(); !caption.isEmpty())
                keyStrip().addKey(key.key.toString(), caption, [this, &key] { runEvent({key.command}); });
    }
    // Guarantees the SanadKind field in the header, which the next line dereferences.
    m_sheet.addMissingColumns();
    translateStates(*m_sheet.header().ColumnByField(u"SanadKind"));
    // Runs while onOpened still does nothing, so voucherOpened() isn't called for a window that is
    // only half set up. Later openings do reach it.
    m_sheet.startNew();
    m_sheet.onOpened = [this] { voucherOpened(); };
    m_typing.attach();
    connect(&grid(), &TZyVelmoraGrid::currentChanged, this, [this] {
        toolStrip().setNote({});
        showFigures();
    });
    connect(&grid(), &TZyVelmoraGrid::doubleClicked, this, [this](int, int row) {
        if (m_sheet.isPosted(row)) runEvent({"DocumentDetail"});
    });
}

void VoucherWindow::voucherOpened() {
    toolStrip().setNote({});
    // Covers the header only; the sheet has already made the grid read-only by the same reason.
    panels().masterTop->setEnabled(m_sheet.whyReadOnly().isEmpty());
    panels().masterBottom->setEnabled(m_sheet.whyReadOnly().isEmpty());
    titleStrip().setBadge(QStringLiteral("lock"), m_sheet.whyReadOnly());
    titleStrip().setBadge(QStringLiteral("file-earmark"), m_sheet.number() == 0 ? newVoucher.text() : QString());
    // Before refreshEditors(), which shows the current row's account again through showFigures().
    m_balance->forgetAccount();
    typist().paper = m_sheet.number() == 0 ? Typist::Paper::New : Typist::Paper::Fetched;
    refreshEditors();
    // The date field would take the new text for typed, and fetch the cursor back to enter it.
    forEachEditor(panels().masterTop, [](ColumnEditor& editor) {
        if (auto* field = dynamic_cast<TZyMultiEdit*>(&editor)) field->countAsEntered();
        return true;
    });
    if (isVisible()) shown();
    if (m_sheet.number() == 0) m_outdated.tell(FormInfo);
}

// A new voucher starts at its date, a stored one in its lines.
void VoucherWindow::shown() {
    // The date field is tried only for a new voucher that may be written; if it can't take the
    // focus, the grid does.
    if (m_sheet.number() != 0 || CanViewOnly || !focusField(QStringLiteral("SanadDate"))) grid().setFocus();
}

void VoucherWindow::refreshEditors() {
    FormFrame::refreshEditors();
    showFigures();
}

void VoucherWindow::showFigures() {
    const int row = m_sheet.lines().currentRow();
    m_sheet.lines().updateTotals();
    m_balance->showDifference(m_sheet.difference());
    m_balance->showAccount(FormInfo, m_sheet.text(u"SubjectCode", row));
    // Retired is tested first, because isPosted() is true for such a line as well and would hide
    // the more exact text.
    statusStrip().setFacts(m_sheet.text(u"NotUse", row) == u"1" ? retiredLine.text()
                           : m_sheet.isPosted(row)              ? postedLine.text()
                                                                : m_typing.pendingFormula());
}

bool VoucherWindow::takeStandInKey(const QKeyEvent& event) {
    const auto keys = standInKeys();
    const auto found = std::ranges::find(keys, QStringView(keyText(event.key(), event.modifiers())), &StandInKey::key);
    if (found != keys.end()) runEvent({found->command});
    return found != keys.end();
}

bool VoucherWindow::takeKey(const QKeyEvent& event) {
    toolStrip().setNote({});
    // An untouched new voucher from an earlier day is replaced before the key can reach it. If
    // tell() answers true, the key is used up and the sheet stays; otherwise the key goes on into
    // the fresh voucher.
    if (m_sheet.isOfEarlierDay()) {
        if (m_outdated.tell(FormInfo)) return true;
        m_sheet.startNew();
    }
    if (directTyping(event)) return true;
    if (FormInfo.ObjectId == standInId && takeStandInKey(event)) return true;
    if (typist().goPastLastRow(event)) return true;
    // Operators count only in the grid and without Ctrl or Alt, so shortcuts pass through.
    if (!grid().hasKeyboard() || event.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) return false;
    // The length test also protects the [0]: keys such as arrows have no text.
    if (event.text().size() != 1 || !m_typing.takeOperator(event.text()[0])) return false;
    showFigures();
    return true;
}

PastedInto VoucherWindow::pastedInto() {
    PastedInto window = FormFrame::pastedInto();
    window.hasOneSide = true;
    window.day = FormInfo.GetValue(u"Master.SanadDate");
    return window;
}

void VoucherWindow::addRow() {
    m_typing.endRow(m_sheet.lines().rowCount() - 1);
}

bool VoucherWindow::mayClose() {
    try {
        // What is still in an open editor has to reach the sheet first, or mayLeave() would
        // compare without it and the last entry could be lost unasked. If storing it throws, the
        // error is shown and the window stays open.
        grid().protocol().storeEditor();
        if (ColumnEditor* field = columnEditor(focusWidget())) field->storeValue();
        return run(mayLeave);
    } catch (const std::exception& error) {
        showError(error);
        return false;
    }
}

void VoucherWindow::closed() {
    postingState().DocumentDetailSanadNum = 0;
}

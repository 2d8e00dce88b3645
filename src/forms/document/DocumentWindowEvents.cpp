// Keys and rows of the grid, fields that refuse to be left, and what counts as unsaved.
#include "actions/Script.h"
#include "actions/engines/accounts/AccountMessages.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/MoveOnly.h"
#include "actions/engines/rows/ProposedRow.h"
#include "catalog/ItemBarcodes.h"
#include "catalog/Options.h"
#include "catalog/menus/Menus.h"
#include "formbuilder/editors/PanelWalk.h"
#include "forms/document/DocumentWindow.h"
#include "forms/document/NextParty.h"
#include "forms/document/TypedNumber.h"
#include "forms/document/goods/GoodsPane.h"
#include "forms/document/goods/Scan.h"
#include "forms/frame/StrayFigures.h"
#include "pickers/TypedText.h"
#include "session/Prompts.h"
#include "session/Session.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/GridInplaceEdit.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QKeyEvent>
#include <QPlainTextEdit>
#include <QScopedValueRollback>

namespace {

// "1,000" is "1000", and an empty amount is "0": totals that were only computed again haven't changed.
bool isSameText(const TZyColumn& column, const QString& one, const QString& other) {
    if (one.trimmed() == other.trimmed()) return true;
    return column.isNumber() && amountOrZero(one.trimmed()) == amountOrZero(other.trimmed());
}

// What a save would write of the rows, one list for each column.
std::vector<QStringList> storedColumns(const GridTable& table) {
    std::vector<QStringList> columns(size_t(table.columnCount()));
    for (const int row : table.dataRows()) {
        if (isUntouched(table, row) || (row == table.rowCount() - 1 && holdsOnlyProposals(table, row))) continue;
        for (int index = 1; index < table.columnCount(); ++index)
            if (table.column(index).FieldKind == fkData) columns[size_t(index)] << table.cell(index, row);
    }
    return columns;
}

bool haveChanged(const GridTable& table, const std::vector<QStringList>& before) {
    const std::vector<QStringList> now = storedColumns(table);
    if (now.size() != before.size()) return false;  // another definition took the window over
    for (int index = 1; index < table.columnCount(); ++index) {
        const TZyColumn& column = table.column(index);
        const auto isSame = [&](const QString& one, const QString& other) { return isSameText(column, one, other); };
        if (!std::ranges::equal(now[size_t(index)], before[size_t(index)], isSame)) return true;
    }
    return false;
}

bool runsInNewRow(NewRowScript rule, const QString& command) {
    if (rule == NewRowScript::None) return false;
    return (command.trimmed() == u"AutoNumberKala") == (rule == NewRowScript::OnlyAutoNumber);
}

// Behind a question the desktop gives a window its keyboard back after a moment. Before that no field hears that it is
// entered or left.
void awaitKeyboard(QWidget& window) {
    constexpr int patienceMs = 1000;
    window.activateWindow();
    for (const QDeadlineTimer patience(patienceMs); !window.isActiveWindow() && !patience.hasExpired();)
        QApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 20);
}

void press(const QWidget& window, int key, const QString& text = {}) {
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
    if (window.focusWidget()) QApplication::sendEvent(window.focusWidget(), &event);
}

}  // namespace

void DocumentWindow::connectGrid() {
    GridTable& table = grid().table();
    hearCells(FormInfo.MasterColumn);
    hearCells(table);
    table.AdvOptions |= CanExtend | CanUpRow | CanDownRow | EnterNext | DualColor | ShowGroup | ShowImportant;
    table.Language = laFarsi;
    table.OnEndRow = [this](TZyColumn& column, int, int) {
        endRow();
        return column.Value();
    };
    connect(&grid(), &TZyVelmoraGrid::currentChanged, this, [this, shownRow = 0](int, int row) mutable {
        if (std::exchange(shownRow, row) == row || grid().table().NoExitColumn) return;
        rowEntered();
        LoadPanelFromGrid(panels().gridBottom, grid().table());
    });
}

void DocumentWindow::rowEntered() {
    if (const TZyColumn* item = grid().table().ColumnByField(u"MaterialCode"))
        scriptState().CurrentMaterialCode = item->Value();
}

void DocumentWindow::endRow() {
    if (const QStringList skipped = std::exchange(moveOnlyUntilRowEnds(), {}); !skipped.isEmpty()) {
        scriptState().ScriptContinue = documentFlags().ContinueScript = false;
        for (const QString& field : skipped)
            if (TZyColumn* column = grid().table().ColumnByField(field)) column->MoveOnly = false;
    }
    addRow();
}

void DocumentWindow::addRow() {
    GridTable& table = grid().table();
    const int row = table.currentRow();
    if (row != table.rowCount() - 1 || !table.AdvOptions.testFlag(CanExtend)) return;
    // A row that lacks something is named by the save: what is typed next belongs into another one all the same.
    const TZyColumn* missing = missingColumn(table, row, m_traits);
    if (missing && holdsOnlyProposals(table, row)) {
        if (!missing->ReadOnly) focusCell(missing->FieldName, row);
        return;
    }
    if (reachedRowLimit(table)) return;
    table.AppendRow();
    const TZyColumn* first = table.ColumnByCol(1);
    if (first && runsInNewRow(m_traits.newRowScript, first->OnEnter.EventName)) {
        const TEvents script = first->OnEnter;
        QString ignored;
        ActionForm(script.EventName, script.Param1, script.Param2, script.Param3, ignored);
    }
}

// In the lists of goods typing goes on in the rows.
bool DocumentWindow::typesIntoRows(const QKeyEvent& event) {
    QWidget* focus = focusWidget();
    const bool isInGoods = focus && dynamic_cast<GoodsPane*>(focus->parentWidget());
    if (!isInGoods || !typesText(event) || takesText(focus, grid())) return false;
    grid().setFocus();
    QApplication::sendEvent(&grid(), std::unique_ptr<QKeyEvent>(event.clone()).get());
    return true;
}

bool DocumentWindow::takeKey(const QKeyEvent& event) {
    showBalanceNote({});
    if (typist().isSaved() && beginsTyping()) typist().hadChanges = hasUnsavedWork();
    const ColumnEditor* field = columnEditor(focusWidget());
    if (field && field->column().FieldName == m_state.rest.amount && typesText(event)) m_state.rest = {};
    try {
        if (typesIntoRows(event) || directTyping(event)) return true;
        if (typist().goPastLastRow(event)) return true;
    } catch (const std::exception& error) {
        return showError(error), true;
    }
    const bool isInsert = event.key() == Qt::Key_Insert && !heldKeys(event) && grid().hasKeyboard();
    return isInsert && reachedRowLimit(grid().table());
}

// Each exit script decides anew whether its cell or field may be left.
QString DocumentWindow::runColumnEvent(TZyColumn& column, int col, int row) {
    const bool leaves = column.ActionName == u"OnExitColumn";
    const QScopedValueRollback leaving(m_leaving, leaves ? &column : nullptr);
    if (leaves) column.IsMove = true;
    if (leaves && (takeScan(&column, typedKeys().text) || beginNextPaper(column) || typedKeys().isMisread ||
                   refusesStrayFigure(column, row, nextPartyIn(FormInfo, typist(), column)))) {
        if (isOnPanel(column) && !column.IsMove) focusField(column.FieldName);
        return column.Value();
    }
    if (leaves && !m_scanning)
        withCall<DocumentCall>([&](const DocumentCall& call) { addToCounted(call, column, row); });
    if (leaves && column.Grid() == &grid().table()) m_state.storedRows.dropOfOtherItem(grid().table(), row);
    if (leaves && column.OnExit.EventName.isEmpty()) {
        if (isOnPanel(column) && sameName(column.FieldName, m_state.numberField))
            withCall<DocumentCall>([&](DocumentCall& call) { followTypedNumber(call, column); });
        if (!column.IsMove) focusField(column.FieldName);
        return column.Value();
    }
    pickedByScan() = false;
    const QString text = FormFrame::runColumnEvent(column, col, row);
    if (leaves && beginsWithPick(column)) return column.Value();
    if (std::exchange(pickedByScan(), false) && leaves && !isOnPanel(column)) {
        const QScopedValueRollback scanning(m_scanning, true);
        withCall<DocumentCall>(countPickedItem);
    }
    if (leaves && isOnPanel(column) && !column.IsMove) focusField(column.FieldName);
    return text;
}

// Before a cell or field sees what was typed into it. The item goes into the rows, and the cursor with it.
bool DocumentWindow::takeScan(const TZyColumn* column, const QString& keys) {
    const bool isInRows = column && column->Grid() == &grid().table();
    if (m_scanning || !FormInfo.ActionActive || !isVisible()) return false;
    if (column && !isInRows && keys.size() < shortestBarcode) return false;
    const QScopedValueRollback scanning(m_scanning, true);
    if (!withCall<DocumentCall>([&](DocumentCall& call) { return ::takeScan(call, column, keys); })) return false;
    typist().scanned();
    GridTable& table = grid().table();
    if (TableFace* face = table.face()) face->closeEditor(false);  // what is typed next is a new entry
    if (table.rowCount() == 2 && holdsOnlyProposals(table, 1)) table.Modify = false;  // it was refused
    if (isInRows && grid().hasKeyboard()) return true;
    typedKeys().taken = isInRows;
    refreshEditors();
    grid().setFocus();
    return true;
}

// Counts and transfers are saved on the way, and typing goes on in their rows.
bool DocumentWindow::hasNextPaper() {
    return mayBeFollowed(FormInfo, typist()) && hasParty(FormInfo);
}

bool DocumentWindow::beginNextPaper(const TZyColumn& column) {
    static constexpr Phrase question{
        u"این برگه ذخیره شده است.\rآیا «%1» آغاز برگه بعدی است؟ «خیر» یعنی اصلاح همین برگه.",
        u"This document is saved.\rDoes \"%1\" begin the next one? \"No\" corrects this one.",
        u"تم حفظ هذا المستند.\rهل يبدأ «%1» المستند التالي؟ «لا» يعني تصحيح هذا المستند."};
    const QString typed = typedKeys().isMisread ? typedKeys().text : column.Value().trimmed();
    if (m_scanning || !mayBeFollowed(FormInfo, typist())) return false;
    if (partyFields(FormInfo).contains(&column)) {  // it may be picked, too
        if (typedKeys().text.isEmpty() && typed == savedHeader(column).trimmed()) return false;
        typist().hadChanges = hasUnsavedWork(column.FieldName);
    }
    const Meant meant = paperMeant(FormInfo, typist(), column, typed);
    if (meant == Meant::ThisPaper) return false;
    const QString keys = typedKeys().text.isEmpty() ? StripSeparators(typed) : typedKeys().text;
    const bool isInRows = column.Grid() == &grid().table(), lookedForSomething = column.FieldKind != fkData,
               wentToParty = !isInRows && (lookedForSomething || !typist().isLed());
    const bool byEnter = scriptState().LastKey == enterKey;
    const int enters = wentToParty ? 0 : typist().entersBefore();
    const QPointer<QWidget> clicked = isInRows || byEnter ? nullptr : focusWidget();
    typist().went();
    const QString text = question.text().arg(keys);
    typist().corrects = !(meant == Meant::NextPaper ? confirmUsual(text) : confirm(text));
    if (typist().corrects) return false;

    if (isInRows)
        grid().table().setCell(column.index(), grid().table().currentRow(), leftCell()->before);
    else
        FormInfo.SetValue("Master." + column.FieldName, m_savedHeader.value(column.index()));
    awaitKeyboard(*this);
    startNextPaper();
    if (typist().isSaved()) {  // there are changes that he goes back to save
        keepCursor();
        if (!isInRows) focusField(column.FieldName);
        return true;
    }
    if (wentToParty) focusField((lookedForSomething ? partyFields(FormInfo)[0] : &column)->FieldName);
    for (int enter = 0; enter < enters && !(isInRows && grid().hasKeyboard()); ++enter) press(*this, Qt::Key_Return);
    press(*this, 0, keys);
    if (byEnter) press(*this, Qt::Key_Return);
    if (clicked)  // once it has had the click
        QMetaObject::invokeMethod(
            clicked, [clicked] { clicked->setFocus(Qt::TabFocusReason); }, Qt::QueuedConnection);
    refreshEditors();
    typedKeys().taken = isInRows;
    typedKeys().isMisread = false;
    if (isInRows) keepCursor();  // a save that waits for the cell has lost its document
    return true;
}

// Enter in the empty cell of a new row has opened a list. What he took there may be the next customer's, too.
bool DocumentWindow::beginsWithPick(const TZyColumn& column) {
    const bool isPicked = &column == namingColumn(grid().table()) && leftCell() && !leftCell()->changed &&
                          leftCell()->before.isEmpty() && !column.Value().isEmpty();
    if (!isPicked || typist().hadChanges || !typist().isLed()) return false;
    typedKeys().text.clear();  // those of the list
    leftCell()->changed = true;
    return beginNextPaper(column);
}

void DocumentWindow::startNextPaper() {
    static constexpr Phrase begun{u"برگه %1 آغاز شد؛ برگه %2 به نام %3 می‌ماند",
                                  u"Document %1 has begun; %2 stays with %3", u"بدأ المستند %1؛ ويبقى %2 باسم %3"},
        begunWithoutParty{u"برگه %1 آغاز شد؛ برگه %2 ذخیره شده است", u"Document %1 has begun; %2 is saved",
                          u"بدأ المستند %1؛ والمستند %2 محفوظ"};
    // The cursor goes into the header, and no Enter is due in the cell that it leaves.
    const QScopedValueRollback options(grid().table().AdvOptions, grid().table().AdvOptions & ~TAdvOptions(EnterNext));
    const std::optional<MenuEvent> event = keyEvent(FormInfo, QStringLiteral("Ctrl+N"));
    if (!event) return;
    grid().table().Modify = typist().hadChanges;  // what was typed last belongs to the next one
    const QString last = QString::number(m_state.MasterNum), party = FormInfo.GetValue(u"Master.SubjectName").trimmed();
    QString ignored;
    ActionForm(event->name, event->param1, event->param2, event->param3, ignored);
    refreshEditors();
    if (typist().isSaved()) return;  // there are changes that he goes back to save
    const QString number = QString::number(m_state.MasterNum);
    m_state.begunBehind =
        party.isEmpty() ? begunWithoutParty.text().arg(number, last) : begun.text().arg(number, last, party);
    ShowAlert(m_state.begunBehind);
}

bool DocumentWindow::isBegunBehind() const {
    return !m_state.begunBehind.isEmpty() && m_state.FactorMode == FmNewMode;
}

// Who has only typed another party behind a save may have meant to correct that one.
void DocumentWindow::remindOfLastPaper(const QString& script) {
    if (!isBegunBehind() || !holdsOnlyProposals(grid().table(), 1)) return;
    const std::optional<MenuEvent> save = keyEvent(FormInfo, QStringLiteral("Ctrl+S"));
    if (save && save->param1 == script) ShowAlert(m_state.begunBehind);
}

void DocumentWindow::keepCursor() {
    if (m_leaving) m_leaving->IsMove = false;
}

void DocumentWindow::focusCell(const QString& field, int row) {
    const GridTable& table = grid().table();
    const bool isLeaving = m_leaving && m_leaving->Grid() == &table && row == table.currentRow();
    if (isLeaving && (field.isEmpty() || sameName(field, m_leaving->FieldName))) keepCursor();
    FormFrame::focusCell(field, row);
}

bool DocumentWindow::finishCell() {
    return grid().finishEdit();
}

void DocumentWindow::focusMarkedField(const QString& which) {
    if (!FocusMarkedEditor(panels().masterTop, which) && which != u"1") grid().setFocus();  // as when the window opens
    IsSetFocus = true;
}

void DocumentWindow::pressEnterInGrid() {
    grid().protocol().enter();
}

void DocumentWindow::storeRowPanel() {
    SavePanelToAllRows(panels().gridTop, grid().table());
}

// Unsaved work

void DocumentWindow::ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                                QString& result) {
    // A key that fills a column counts as typing, unless it also saved, loaded or began the document.
    GridTable& table = grid().table();
    const bool watches = m_commands++ == 0 && isVisible() && !table.Modify;
    const QScopeGuard ended(
        [this, &table, &p1, watches, before = watches ? storedColumns(table) : std::vector<QStringList>()] {
            if (watches && !m_settling && haveChanged(table, before)) table.Modify = true;
            if (--m_commands == 0 && !runningScript) scriptEnded();
            if (m_commands == 0) remindOfLastPaper(p1);
            m_settings.showDecimals();
        });
    FormFrame::ActionForm(name, p1, p2, p3, result);
}

void DocumentWindow::scriptEnded() {
    if (m_commands > 0) return;
    m_state.stockCare = StockCare::None;
    for (const auto& [field, value] : std::exchange(m_state.untilSaved, {}))
        FormInfo.SetValue("Master." + field, value);
    if (m_settling) rememberHeader();
}

void DocumentWindow::markSaved() {
    grid().table().Modify = false;
    rememberHeader();
    m_settling = m_commands > 0;
    if (FormInfo.GetValue(u"Master.FactorId").toLongLong() > 0)
        invoiceMessage() = {FormInfo.GetValue(u"Master.SubjectCode").trimmed(),
                            messageFromTemplate(FormInfo, optionText(u"FactorSmSMessage"))};
}

QString DocumentWindow::savedHeader(const TZyColumn& field) const {
    return m_savedHeader.value(field.index());
}

void DocumentWindow::rememberHeader() {
    refreshEditors();  // they give empty fields their defaults
    m_settling = FormInfo.MasterColumn.Modify = false;
    m_savedHeader.clear();
    for (int index = 0; index < FormInfo.MasterColumn.columnCount(); ++index)
        m_savedHeader << FormInfo.MasterColumn.column(index).Value();
}

bool DocumentWindow::hasUnsavedWork(const QString& typedField) const {
    if (grid().table().Modify || hasRefusedText()) return true;
    for (int index = 0; index < FormInfo.MasterColumn.columnCount() && !m_settling; ++index) {
        const TZyColumn& field = FormInfo.MasterColumn.column(index);
        const bool isTyped = field.FieldKind == fkData && field.Visible() && !field.ReadOnly &&
                             !sameName(field.FieldName, u"PrintNo");  // a print stores it itself
        const bool findsDocuments =
            sameName(field.FieldName, m_state.numberField) || sameName(field.FieldName, typedField);
        // It may have been meant for the paper before, to which he goes back then.
        const bool isNextParty = isBegunBehind() && sameName(field.FieldName, u"SubjectCode");
        if (isTyped && !findsDocuments && !isNextParty && !isSameText(field, field.Value(), m_savedHeader.value(index)))
            return true;
    }
    return false;
}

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
#include "formbuilder/editors/ZyMultiEdit.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/DocumentWindow.h"
#include "forms/document/NextParty.h"
#include "forms/document/TypedAccount.h"
#include "forms/document/TypedNumber.h"
#include "forms/document/commands/Percentages.h"
#include "forms/document/goods/GoodsPane.h"
#include "forms/document/goods/Scan.h"
#include "forms/document/goods/StoreAbove.h"
#include "forms/frame/StrayFigures.h"
#include "pickers/TypedText.h"
#include "session/Prompts.h"
#include "session/Session.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/GridInplaceEdit.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPlainTextEdit>
#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

// "1,000" is "1000", and an empty amount is "0": totals that were only computed again haven't changed.
bool isSameText(const TZyColumn& column, const QString& one, const QString& other) {
    if (one.trimmed() == other.trimmed()) return true;
    return column.isNumber() && amountOrZero(one.trimmed()) == amountOrZero(other.trimmed());
}

// Values of the rows by column, without computed columns. The last row doesn't count while it holds only proposals, or
// what a command has written into a row that still lacks something, such as a receipt's bank without an amount.
std::vector<QStringList> storedColumns(const GridTable& table, const DocumentProfile& profile, const Entered& typed) {
    std::vector<QStringList> columns(size_t(table.columnCount()));
    for (const int row : table.dataRows()) {
        const bool isProposed = holdsOnlyProposals(table, row) ||
                                (!typed.rows.contains(table.rowId(row)) && missingColumn(table, row, profile));
        if (isUntouched(table, row) || (row == table.rowCount() - 1 && isProposed)) continue;
        for (int index = 1; index < table.columnCount(); ++index)
            if (table.column(index).FieldKind == fkData) columns[size_t(index)] << table.cell(index, row);
    }
    return columns;
}

bool haveChanged(const GridTable& table, const std::vector<QStringList>& before, const std::vector<QStringList>& now) {
    // Columns were added meanwhile: the rows can't be compared, and count as unchanged.
    if (now.size() != before.size()) return false;
    for (int index = 1; index < table.columnCount(); ++index) {
        const TZyColumn& column = table.column(index);
        const auto isSame = [&](const QString& one, const QString& other) { return isSameText(column, one, other); };
        if (!std::ranges::equal(now[size_t(index)], before[size_t(index)], isSame)) return true;
    }
    return false;
}

constexpr Phrase noLongerHis{u"برگه %1 دیگر به نام %2 نیست", u"Document %1 is no longer that of %2",
                             u"لم يعد المستند %1 باسم %2"};

// Whether the command is a save of the document, or its script names one.
bool savesDocument(const QString& name, const QString& script) {
    static const QRegularExpression save(QStringLiteral("\\b(SaveDocument|SaveToMaster|SaveToFactor)\\b"));
    return save.match(name).hasMatch() || save.match(script).hasMatch();
}

// Tells the user at the first text that he may not save it, and not only when he has typed the whole paper. A typed
// number fetches another one.
void tellLackOfRight(const DocumentCall& call, const TZyColumn& column) {
    static constexpr Phrase mayNotAdd{u"شما اجازه ذخیره برگه تازه در این فرم را ندارید؛ از مسئول سیستم بخواهید",
                                      u"You may not save new documents here. Ask a supervisor",
                                      u"لا يحق لك حفظ مستندات جديدة هنا؛ اطلب ذلك من المشرف"},
        mayNotChange{
            u"شما اجازه تغییر برگه ذخیره‌شده را ندارید؛ از مسئول سیستم بخواهید",
            u"You may not change saved documents here. Ask a supervisor",
            u"لا يحق لك تغيير المستندات المحفوظة هنا؛ اطلب ذلك من المشرف"};
    const bool isNew = call.state.FactorMode == FmNewMode,
               isNumber = sameName(column.FieldName, call.state.numberField);
    if (isNumber || hasRight(call, isNew ? Right::Insert : Right::Edit)) return;
    if (!std::exchange(call.state.typed.isInVain, true)) ShowAlert(isNew ? mayNotAdd : mayNotChange);
}

bool runsInNewRow(NewRowScript rule, const QString& command) {
    if (rule == NewRowScript::None) return false;
    return (command.trimmed() == u"AutoNumberKala") == (rule == NewRowScript::OnlyAutoNumber);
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
    // Enter goes past an empty price in currency while the document has no currency. An empty price is stored as 0.
    grid().passes = [this](const TZyColumn& column) {
        const QString field = amountOrZero(column.Value()).isZero() ? roleOf(column).passedWithout : QString();
        return !field.isEmpty() && FormInfo.GetValue("Master." + field).trimmed().isEmpty();
    };
    connect(&grid(), &TZyVelmoraGrid::currentChanged, this, [this, shownRow = 0](int, int row) mutable {
        if (std::exchange(shownRow, row) == row || grid().table().NoExitColumn) return;
        LoadPanelFromGrid(panels().gridBottom, grid().table());
    });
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
    // An incomplete row may be left once something is typed in it, since the save names what it lacks. A new row is
    // added all the same, for the text typed next.
    const TZyColumn* missing = missingColumn(table, row, m_traits);
    if (missing && holdsOnlyProposals(table, row, Zero::IsTyped)) {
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

// Text that is typed while the cursor is in the goods pane of a quick sale goes into the document's rows.
bool DocumentWindow::typesIntoRows(const QKeyEvent& event) {
    QWidget* focus = focusWidget();
    const bool isInGoods = focus && dynamic_cast<GoodsPane*>(focus->parentWidget());
    if (!isInGoods || !typesText(event) || takesText(focus, grid())) return false;
    grid().setFocus();
    QApplication::sendEvent(&grid(), std::unique_ptr<QKeyEvent>(event.clone()).get());
    return true;
}

bool DocumentWindow::takeKey(const QKeyEvent& event) {
    if (typist().isStored() && beginsTyping()) typist().hadChanges = hasCorrections();
    try {
        if (leavesNextPaper(event)) return true;
        showBalanceNote({});
        if (typesIntoRows(event) || directTyping(event)) return true;
        if (typist().goPastLastRow(event)) return true;
    } catch (const std::exception& error) {
        return showError(error), true;
    }
    const bool isInsert = event.key() == Qt::Key_Insert && !heldKeys(event) && grid().hasKeyboard();
    return isInsert && reachedRowLimit(grid().table());
}

QString DocumentWindow::runColumnEvent(TZyColumn& column, int col, int row) {
    if (!FormInfo.ActionActive) return column.Value();
    const bool leaves = column.ActionName == u"OnExitColumn";
    const QScopedValueRollback leaving(m_leaving, leaves ? &column : nullptr);
    // Each exit script decides anew whether its cell or field may be left.
    if (leaves) column.IsMove = true;
    const bool isScan =
        leaves && (takeScan(&column, typedKeys().text) || beginNextWithRow(column, row) || beginNextWithNumber(column));
    // What a cell refuses isn't entered, and changes nothing.
    const auto forgetRefused = [&, before = m_state.typed] {
        m_state.typed = before;
        if (typist().isStored() && !isOnPanel(column)) grid().table().Modify = typist().hadChanges;
    };
    QString nextParty;
    const auto refusesFigure = [&] {
        nextParty = withCall<DocumentCall>([&](const DocumentCall& call) { return nextPartyIn(call, column); });
        if (!refusesStrayFigure(column, row, nextParty)) return false;
        forgetRefused();
        if (!isOnPanel(column)) withCall<DocumentCall>(&noteStrayFigure);
        return true;
    };
    if (leaves) m_state.picked = {};
    const bool isEntered = leaves && !isScan && noteEntered(column, row);
    // The party of a stored paper that is only passed, as on the way from there to the rows, changes nothing.
    if (leaves && !isScan && !isEntered && typist().isStored() && partyFields(FormInfo).contains(&column))
        return column.Value();
    if (isScan || (isEntered && beginNextPaper(column)) || (leaves && (typedKeys().isMisread || refusesFigure()))) {
        if (isOnPanel(column) && !column.IsMove) focusField(column.FieldName);
        // Enters too many have led from the party of an older paper into it. What is typed on would change it unseen,
        // so the cursor waits as behind its save.
        if (!nextParty.isEmpty() && typist().isStored() && typist().cursorWasPlacedByProgram()) {
            typist().paper = Typist::Paper::Saved;
            awaitNextPaper(row);
        }
        return column.Value();
    }
    if (isEntered) withCall<DocumentCall>([&](const DocumentCall& call) { tellLackOfRight(call, column); });
    if (leaves && !m_state.scans)
        withCall<DocumentCall>([&](const DocumentCall& call) {
            addToCounted(call, column, row);
            // Who was told that a figure is a party's code, and has typed it twice, has said what it is.
            if (isEntered && nextParty.isEmpty()) tellOfOtherParty(call, column);
        });
    if (isEntered) withCall<DocumentCall>([&](const DocumentCall& call) { takeTypedPercentage(call, column); });
    if (leaves && column.OnExit.EventName.isEmpty()) {
        if (isOnPanel(column) && sameName(column.FieldName, m_state.numberField))
            withCall<DocumentCall>([&](DocumentCall& call) { followTypedNumber(call, column); });
        if (!column.IsMove) focusField(column.FieldName);
        return column.Value();
    }
    pickedByScan() = false;
    const QString text = FormFrame::runColumnEvent(column, col, row);
    if (leaves && column.Grid() == &grid().table()) m_state.storedRows.dropOfOtherItem(grid().table(), row);
    if (isEntered && bringsRows(column)) withCall<DocumentCall>(&noteBroughtRows);
    const bool isRefused = leaves && !isOnPanel(column) && !column.IsMove;
    if (isRefused && holdsOnlyProposals(grid().table(), row)) forgetRefused();  // an unknown code where the row waits
    if (std::exchange(pickedByScan(), false) && leaves && !isOnPanel(column)) {
        const QScopedValueRollback scanning(m_state.scans, true);
        withCall<DocumentCall>(countPickedItem);
    }
    if (leaves && isOnPanel(column) && !column.IsMove) focusField(column.FieldName);
    return text;
}

void DocumentWindow::picked(const TZyColumn& column, const QString& code) {
    if (!roleOf(column).table.isEmpty()) m_state.picked = {&column, code};
    scriptState().LastKey = 0;  // the Enter that picked was the list's, and leaves no field here
}

// Takes a scan out of the cell or field that it was typed into. The scanned item goes into the rows, and the cursor
// with it.
bool DocumentWindow::takeScan(const TZyColumn* column, const QString& keys) {
    const bool isInRows = column && column->Grid() == &grid().table();
    if (m_state.scans || !FormInfo.ActionActive || !isVisible()) return false;
    const auto isAwaited = [&](const DocumentCall& call) { return ::awaitsNextPaper(call, *column); };
    if (column && !isInRows && keys.size() < shortestBarcode && !withCall<DocumentCall>(isAwaited)) return false;
    const QScopedValueRollback scanning(m_state.scans, true);
    const QString refused = typedKeys().refused;
    m_awaitsAgain = false;
    if (!withCall<DocumentCall>([&](DocumentCall& call) { return ::takeScan(call, column, keys); })) return false;
    // The scan was typed over what was to be mended, such as a discount: nobody has entered that yet.
    if (column && !refused.isEmpty())
        ShowAlert(column->isDate() ? faultOfDate(refused) : readTypedNumber(refused, numberPlace(*column)).fault);
    GridTable& table = grid().table();
    if (!m_awaitsAgain) {
        typist().scanned();
        m_typedCol = table.currentCol();
    }
    // Text typed after a scan is a new entry, not the rest of an old one.
    if (TableFace* face = table.face()) face->closeEditor(false);
    // After a refused scan, a document without rows has nothing unsaved, unless it was stored with some.
    if (table.rowCount() == 2 && holdsOnlyProposals(table, 1) &&
        (m_state.FactorMode == FmNewMode || m_state.storedRows.changeOf(table) == StoredRows::Change::None))
        table.Modify = false;
    if (isInRows && grid().hasKeyboard()) return true;
    typedKeys().taken = isInRows;
    refreshEditors();
    if (!m_awaitsAgain) grid().setFocus();
    return true;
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
    // In a form that marks no field, the rows get the cursor; with "1" it stays where it is.
    if (!FocusMarkedEditor(panels().masterTop, which) && which != u"1") grid().setFocus();
}

void DocumentWindow::pressEnterInGrid() {
    grid().protocol().enter();
}

void DocumentWindow::storeRowPanel() {
    SavePanelToAllRows(panels().gridTop, grid().table());
}

void DocumentWindow::ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                                QString& result) {
    // What a command changes in the rows counts as typed, unless the command also saved, loaded or began the document.
    GridTable& table = grid().table();
    const bool isFirst = m_commands == 0 && isVisible(), saves = isFirst && savesDocument(name, p1);
    if (isFirst && isBehindKey("Ctrl+N", {name, p1}) && !savesForgotten()) return;
    if (saves && !isPaperSettled()) return;
    const bool watches = m_commands++ == 0 && isVisible() && !table.Modify;
    const auto rows = [this, &table] { return storedColumns(table, m_traits, m_state.typed); };
    const QScopeGuard ended([this, &table, &p1, watches, rows, before = watches ? rows() : std::vector<QStringList>()] {
        if (watches && !m_settling && haveChanged(table, before, rows())) table.Modify = true;
        if (--m_commands == 0 && !runningScript) scriptEnded();
        // The field under the cursor gets its present text back if a scan, or a code that can't stand there, is
        // typed into it later.
        const ColumnEditor* field = m_commands == 0 ? columnEditor(focusWidget()) : nullptr;
        if (field && typedKeys().text.isEmpty()) typedKeys().entered = field->column().Value();
        m_settings.showDecimals();
    });
    const auto whereGoodsLie = [](const DocumentCall& call) { return StoreAbove(call).whereGoodsLie(); };
    const int row = table.currentRow();
    const QString formerParty = saves ? nameOfFormerParty() : QString(),
                  stores = saves ? withCall<DocumentCall>(whereGoodsLie) : QString();
    FormFrame::ActionForm(name, p1, p2, p3, result);
    withCall<DocumentCall>(&followSums);
    if (saves && hasUnsavedWork()) return typist().keepsChanges();  // after a refused save, they are still there
    if (!stores.isEmpty()) ShowAlert(stores);
    if (!formerParty.isEmpty()) ShowAlert(noLongerHis.text().arg(QString::number(m_state.MasterNum), formerParty));
    if (isFirst && m_settling) awaitNextPaper(row);
}

void DocumentWindow::scriptEnded() {
    if (m_commands > 0) return;
    m_state.stockCare = StockCare::None;
    for (const auto& [field, value] : std::exchange(m_state.untilSaved, {})) {
        const QString name = "Master." + field;
        // A payment that goes back was refused, so it follows the total no longer.
        if (field == m_state.rest.field && amountOrZero(FormInfo.GetValue(name)) != amountOrZero(value))
            m_state.rest.end();
        FormInfo.SetValue(name, value);
    }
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
    refreshEditors();  // comes first, since editors give empty fields their defaults
    m_settling = FormInfo.MasterColumn.Modify = false;
    m_state.typed = {};
    m_state.last = {};
    withCall<DocumentCall>(&readPercentages);
    withCall<DocumentCall>(&noteWhoseRows);
    m_savedHeader = m_state.typed.headerOfRows;
    // A field in which the cursor has stayed may hold another text now, so it counts as entered anew.
    if (auto* field = dynamic_cast<TZyMultiEdit*>(focusWidget())) {
        field->countAsEntered();
        typedKeys().entered = field->text();
    }
}

// Called when the cell or field is left. False: it was only passed. Text that no such field takes, such as a name in a
// date, isn't noted.
bool DocumentWindow::noteEntered(const TZyColumn& column, int row) {
    if (typedKeys().isMisread) return true;
    // A cell that is only passed still has the keys of the header field before it.
    const bool isInRows = column.Grid() == &grid().table(),
               hasKeys = !typedKeys().text.isEmpty() && (!isInRows || grid().isEditing());
    if (isInRows) {
        if (!leftCell() || !(hasKeys || leftCell()->changed)) return false;
        m_state.typed.rows << grid().table().rowId(row);
        m_state.typed.columns << column.FieldName.toLower();
        m_typedCol = column.RealCol();
        if (!m_state.typed.isWhoseOpen) withCall<DocumentCall>(&noteWhoseRows);
        return true;
    }
    const QString stored = savedHeader(column).trimmed(), text = column.Value().trimmed();
    // Another party than the stored one isn't passed, even if a question has come between its typing and Enter.
    const bool isParty = partyFields(FormInfo).contains(&column), isOtherParty = isParty && text != stored;
    if (!hasKeys && !isOtherParty && text == typedKeys().entered.trimmed()) return false;
    // The party of the rows, on the way to another field or typed once more, is nobody else.
    const bool isOfRows = isParty && text == m_state.typed.headerOfRows.value(column.index()).trimmed();
    if (isParty && !isOfRows && !m_state.typed.sinceRows.contains(column.index()))
        withCall<DocumentCall>(&noteHeaderOfRows);
    m_state.typed.add(column);
    if (isOfRows) m_state.typed.sinceRows.remove(column.index());
    // What he has said about a row doesn't say whether the paper is another day's.
    if (sameName(column.FieldName, u"FactorDate") && text != stored) typist().corrects = false;
    // In a paper that was only opened, a text that gets back its stored one is a slip put right.
    if (typist().paper == Typist::Paper::Fetched && typedKeys().entered.trimmed() != stored && text == stored)
        m_state.typed.forget(column.FieldName);
    m_state.typed.answered.remove(column.FieldName.toLower());
    return true;
}

bool DocumentWindow::hasUnsavedWork(const QStringList& but) const {
    if (grid().table().Modify || hasRefusedText()) return true;
    for (int index = 0; index < FormInfo.MasterColumn.columnCount() && !m_settling; ++index) {
        const TZyColumn& field = FormInfo.MasterColumn.column(index);
        const bool isTyped = field.FieldKind == fkData && field.Visible() && !field.ReadOnly &&
                             !sameName(field.FieldName, u"PrintNo");  // printing stores the number of copies by itself
        const bool findsDocuments =
            sameName(field.FieldName, m_state.numberField) || but.contains(field.FieldName, Qt::CaseInsensitive);
        // A party in a paper that began by typing on isn't lost work: the user may have meant it for the paper before.
        const bool isNextParty = isBegunBehind() && sameName(field.FieldName, u"SubjectCode");
        if (isTyped && !findsDocuments && !isNextParty && !isSameText(field, field.Value(), m_savedHeader.value(index)))
            return true;
    }
    return false;
}

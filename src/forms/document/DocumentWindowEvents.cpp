// Keys and rows of the grid, fields that refuse to be left, and what counts as unsaved.
#include "actions/Script.h"
#include "actions/engines/accounts/AccountMessages.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/rows/MoveOnly.h"
#include "catalog/Options.h"
#include "formbuilder/editors/PanelWalk.h"
#include "forms/document/DocumentWindow.h"
#include "session/Prompts.h"
#include "session/Session.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QKeyEvent>
#include <QScopedValueRollback>

namespace {

// "1,000" is "1000", and an empty amount is "0": totals that were only computed again haven't changed.
bool isSameText(const TZyColumn& column, const QString& one, const QString& other) {
    if (one.trimmed() == other.trimmed()) return true;
    return column.isNumber() && amountOrZero(one.trimmed()) == amountOrZero(other.trimmed());
}

// The row at the end also once the cursor went through what it proposes, which brings names beside the codes.
bool holdsOnlyProposals(const GridTable& table, int row) {
    if (isUntouched(table, row)) return true;
    for (int index = 1; index < table.columnCount(); ++index) {
        const TZyColumn& column = table.column(index);
        const QString text = table.cell(index, row).trimmed();
        const bool isTyped = column.Visible() && !column.ReadOnly && column.RowTops() == 0;
        if (isTyped && !text.isEmpty() && text != column.Default.trimmed()) return false;
    }
    return row == table.rowCount() - 1;
}

// What a save would write of the rows, one list for each column.
std::vector<QStringList> storedColumns(const GridTable& table) {
    std::vector<QStringList> columns(size_t(table.columnCount()));
    for (const int row : table.dataRows()) {
        if (holdsOnlyProposals(table, row)) continue;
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

bool isPrinted(const QString& typed) {
    return !typed.isEmpty() && typed[0].isPrint();
}

bool runsInNewRow(NewRowScript rule, const QString& command) {
    if (rule == NewRowScript::None) return false;
    return (command.trimmed() == u"AutoNumberKala") == (rule == NewRowScript::OnlyAutoNumber);
}

const TZyColumn* scannedCell(const GridTable& table) {
    for (int index = 1; index < table.columnCount(); ++index)
        if (const TZyColumn& cell = table.column(index); cell.OnExit.Param1.startsWith(u"TakeScan#")) return &cell;
    return nullptr;
}

}  // namespace

void DocumentWindow::connectGrid() {
    for (int index = 0; index < FormInfo.MasterColumn.columnCount() && scannedCell(grid().table()); ++index)
        if (TZyColumn& field = FormInfo.MasterColumn.column(index); !field.OnExitColumn)
            field.OnExitColumn = columnHandler();
    GridTable& table = grid().table();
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
    // What is typed next would vanish in the row's last cell.
    if (const TZyColumn* missing = missingColumn(table, row, m_traits)) {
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

bool DocumentWindow::takeKey(const QKeyEvent& event) {
    showBalanceNote({});
    const ColumnEditor* field = columnEditor(focusWidget());
    if (field && field->column().FieldName == m_state.rest.amount && isPrinted(event.text())) m_state.rest = {};
    if (!grid().hasKeyboard() || event.modifiers() & ~Qt::KeypadModifier) return false;
    const GridTable& table = grid().table();
    const bool inLastRow = table.currentRow() == table.rowCount() - 1;
    if (event.key() == Qt::Key_Insert) return reachedRowLimit(table);
    if (event.key() != Qt::Key_Down || !m_traits.downAddsRow || !inLastRow) return false;
    try {
        if (finishCell()) addRow();
    } catch (const std::exception& error) {
        showError(error);
    }
    return true;
}

// Each exit script decides anew whether its cell or field may be left.
QString DocumentWindow::runColumnEvent(TZyColumn& column, int col, int row) {
    const bool leaves = column.ActionName == u"OnExitColumn";
    const QScopedValueRollback leaving(m_leaving, leaves ? &column : nullptr);
    if (leaves) column.IsMove = true;
    if (leaves && column.Grid() == &grid().table()) m_state.storedRows.dropOfOtherItem(grid().table(), row);
    if (leaves && isOnPanel(column) && (takeScan(column) || column.OnExit.EventName.isEmpty())) return column.Value();
    const QString text = FormFrame::runColumnEvent(column, col, row);
    if (leaves && isOnPanel(column) && !column.IsMove) focusField(column.FieldName);
    return text;
}

// Where the rows take a scan, the fields around them do, too: the item goes into the rows, and the cursor with it.
bool DocumentWindow::takeScan(const TZyColumn& field) {
    constexpr int shortestBarcode = 8;
    if (typedKeys().text.size() < shortestBarcode || field.Grid() == &grid().table()) return false;
    const TZyColumn* cell = scannedCell(grid().table());
    if (!cell) return false;
    const Step scan = scriptSteps(cell->OnExit.Param1, FormInfo).front();
    QString ignored;
    ActionForm(scan.name, scan.p1, scan.p2, field.FieldName, ignored);
    if (!std::exchange(typedKeys().taken, false)) return false;
    refreshEditors();
    grid().setFocus();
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
    const bool typed = grid().protocol().hasEdit();
    if (!grid().finishEdit()) return false;
    const TZyColumn* column = grid().table().ColumnByCol(grid().table().currentCol());
    return !typed || !column || column->IsMove;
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
        [this, &table, watches, before = watches ? storedColumns(table) : std::vector<QStringList>()] {
            if (watches && !m_settling && haveChanged(table, before)) table.Modify = true;
            if (--m_commands == 0 && !runningScript) scriptEnded();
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

void DocumentWindow::rememberHeader() {
    refreshEditors();  // they give empty fields their defaults
    m_settling = FormInfo.MasterColumn.Modify = false;
    m_savedHeader.clear();
    for (int index = 0; index < FormInfo.MasterColumn.columnCount(); ++index)
        m_savedHeader << FormInfo.MasterColumn.column(index).Value();
}

bool DocumentWindow::hasUnsavedWork(const QString& typedField) const {
    if (grid().table().Modify) return true;
    for (int index = 0; index < FormInfo.MasterColumn.columnCount() && !m_settling; ++index) {
        const TZyColumn& field = FormInfo.MasterColumn.column(index);
        const bool isTyped = field.FieldKind == fkData && field.Visible() && !field.ReadOnly &&
                             !sameName(field.FieldName, u"PrintNo");  // a print stores it itself
        const bool findsDocuments =
            sameName(field.FieldName, m_state.numberField) || sameName(field.FieldName, typedField);
        if (isTyped && !findsDocuments && !isSameText(field, field.Value(), m_savedHeader.value(index))) return true;
    }
    return false;
}

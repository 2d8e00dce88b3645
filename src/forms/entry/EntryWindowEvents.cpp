// A data-entry window on show: commands, the scripts of columns, the end of a row, marks of edited rows, keys.
#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/CurrentRow.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/rows/ProposedRow.h"
#include "dialogs/details/CellDetails.h"
#include "dialogs/pictures/PictureView.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/rows/GridSort.h"
#include "forms/entry/EntryWindow.h"
#include "forms/entry/engines/EntryQueue.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/RowKeys.h"
#include "forms/entry/engines/RowSearch.h"
#include "forms/entry/engines/ScannedItem.h"
#include "forms/frame/SearchStrip.h"
#include "forms/frame/StrayFigures.h"
#include "session/Session.h"
#include "sqlserver/LongReading.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Texts.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QTabBar>

namespace {

constexpr TColor white = 0xFFFFFF;

QStringList valuesOf(const GridTable& grid, int row, const QStringList& names) {
    QStringList values;
    for (const QString& name : names) values << grid.GetByName(name, row);
    return values;
}

// Nothing is repeated when one of the columns is a computed one that has its value already.
void repeatValues(GridTable& grid, const QStringList& names) {
    const int row = grid.currentRow();
    const auto isComputed = [&](const QString& name) {
        const TZyColumn* column = grid.ColumnByName(name);
        return column && column->FieldKind != fkData && !grid.cell(column->index(), row).trimmed().isEmpty();
    };
    if (std::ranges::any_of(names, isComputed)) return;
    for (const QString& name : names) grid.SetByName(name, row, grid.GetByName(name, row - 1));
}

QStringList cellsOf(const GridTable& grid, int row) {
    QStringList cells;
    for (int index = 1; index < grid.columnCount(); ++index) cells << grid.cell(index, row);
    return cells;
}

// The last row, while it lacks a cell. A field above the grid doesn't count: it is filled without touching the row.
bool isStillTyped(const GridTable& grid, int row) {
    const TZyColumn* missing = missingColumn(grid, row);
    return row == grid.rowCount() - 1 && !grid.CanSaveRow(row) && !(missing && missing->RowTops() != 0);
}

// The grid doesn't notice what is typed into those of its columns that stand on a panel or the plan.
bool typesIntoRows(const QKeyEvent& key, QWidget* focus, const GridTable& grid) {
    const ColumnEditor* editor = columnEditor(focus);
    if (!editor || editor->column().Grid() != &grid || editor->column().ReadOnly) return false;
    return typesText(key) || key.key() == Qt::Key_Backspace || key.matches(QKeySequence::Delete) ||
           key.matches(QKeySequence::Paste);
}

}  // namespace

// A guard may shut the gate for the rest of its event, never for longer.
void EntryWindow::ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                             QString& result) {
    if (!FormInfo.ActionActive) return;
    if (m_commands++ == 0) {
        state.ValueRefused = m_rowsAreNew = false;
        markEditedRow();  // a key may save before the cursor has left the row
    }
    const QScopeGuard ended([this, errors = std::uncaught_exceptions()] {
        if (--m_commands == 0 && !runningScript) FormInfo.ActionActive = true;
        if (std::uncaught_exceptions() > errors) leaveSaveQueue(FormInfo);
    });
    try {
        FormFrame::ActionForm(name, p1, p2, p3, result);
    } catch (const sqlserver::GivenUp&) {
        if (m_commands == 1 && m_rowsAreNew) dropRows();
        throw;
    }
    if (name == u"FillGrid" || (name == u"FillData" && runningScript == &entryLines)) loadTopPanel();
    if (!grid().table().Modify) markEditedRow();
}

// Each exit script decides anew whether its cell or field may be left.
QString EntryWindow::runColumnEvent(TZyColumn& column, int col, int row) {
    const bool leaves = column.ActionName == u"OnExitColumn";
    const QScopeGuard fieldLeft([this, leaves] { leaves ? state.hadChanges.reset() : void(); });
    if (leaves && !state.ArrowKeyGD && m_skips != Skips::AllScripts && takeScan(&column, typedKeys().text))
        return column.Value();
    const bool isPlain = leaves && column.OnExit.EventName.isEmpty();
    if (isPlain) column.IsMove = true;
    if ((leaves && m_skips != Skips::AllScripts && refusesStrayFigure(column, row)) || isPlain) return column.Value();
    // Tab leaves a cell without its script, but a field above the grid would fall back to what the rows have, and a due
    // date to this year's.
    const bool passesScript = leaves && m_skips == Skips::ExitScripts && !isOnPanel(column) &&
                              !column.OnExit.EventName.startsWith(u"Due", Qt::CaseInsensitive);
    if (state.ArrowKeyGD || m_skips == Skips::AllScripts || passesScript) return column.Value();
    if (column.ActionName == u"OnClickColumn" && m_rules.hasTabs) return column.Value();
    const QScopedValueRollback running(m_eventColumn, &column);
    if (leaves) column.IsMove = true;
    state.ValueRefused = false;
    const QString text = FormFrame::runColumnEvent(column, col, row);
    if (leaves && isOnPanel(column) && !column.IsMove) focusField(column.FieldName);
    return leaves && std::exchange(state.ValueRefused, false) ? QString() : text;
}

// Before a cell sees what was typed into it.
bool EntryWindow::takeScan(const TZyColumn* column, const QString& keys) {
    if (m_scanning || !FormInfo.ActionActive || !isVisible()) return false;
    const QScopedValueRollback scanning(m_scanning, true);
    const bool isTaken = withCall<EntryCall>([&](EntryCall& call) { return ::takeScan(call, column, keys); });
    if (isTaken) typist().scanned();
    return isTaken;
}

void EntryWindow::connectGrid() {
    GridTable& rows = grid().table();
    rows.Language = laFarsi;
    rows.OnShowDetail = TFrmDetail::ShowDetail;
    rows.OnEndRow = [this](TZyColumn& column, int, int) { return endRow(), column.Value(); };
    rows.OnTitleClick = [this](TZyColumn& column, int, int) { return titleClicked(column), QString(); };
    connect(&grid(), &TZyVelmoraGrid::currentChanged, this, [this](int col, int row) { cursorMoved(col, row); });
    connect(&grid(), &TZyVelmoraGrid::currentRowEdited, this, [this, &rows](int column) {
        if (rows.column(column).ColumnType == EtImage && isVisible() && m_commands == 0) showRowPicture();
    });
}

bool EntryWindow::endRow() {
    GridTable& rows = grid().table();
    const int row = rows.currentRow();
    const bool isFull = m_rules.repeatsRows && state.CountRow > 0 && rows.rowCount() > state.CountRow;
    if (row != rows.rowCount() - 1 || isFull) return false;
    const TZyColumn* missing = missingColumn(rows, row);
    // A row that lacks something is named by the save: what is typed next belongs into another one all the same.
    const bool isWaiting = missing && holdsOnlyProposals(rows, row);
    const bool isOpen = rows.AdvOptions.testFlag(CanExtend) && !rows.Readonly;
    if (isWaiting || !isOpen) {
        if (m_rules.repeatsRows || !isOpen) rows.setCurrentCol(1);  // further keys must not replace the last cell
        return false;
    }
    if (missing) showProblem(lacksValueText(*missing));
    const TEvents repeat = m_rules.repeatsRows ? FormInfo.OnEdit : TEvents();
    if (repeat.EventName == u"TekrarTarkibi") {
        state.FlagLineBefor = true;
        state.SaveLineBefor = valuesOf(rows, row, SplitText(repeat.Param3.section(u'-', 0, 0), u","));
    }
    rows.AppendRow();
    if (TZyColumn* first = rows.ColumnByCol(1)) takeComboDefault(*first);
    if (repeat.EventName == u"Tekrar") repeatValues(rows, SplitText(repeat.Param3, u","));
    return true;
}

// Enter and a deletion lead into rows that the search hides.
bool EntryWindow::leaveHiddenRow() {
    GridTable& rows = grid().table();
    const int row = rows.currentRow(), shown = shownRowNear(rows, row);
    if (m_commands > 0 || shown == row || shown == 0) return false;
    rows.placeCursor(rows.currentCol(), shown);
    return true;
}

void EntryWindow::cursorMoved(int col, int row) {
    GridTable& rows = grid().table();
    if (leaveHiddenRow()) return;
    const bool rowChanged = rows.rowId(row) != m_seenRow.id;
    markEditedRow();
    LastCol = col;
    if (!isVisible() || m_commands > 0) return;
    state.StatusText.clear();
    if (row != state.RowMondeh) state.balances.clear();
    if (rowChanged) {
        loadBottomPanel();
        if (state.RefreshPanel) loadTopPanel();
        showPlanPageOfRow();
    }
    followRow();
}

// The grid stays modified, so that closing asks about marked rows too.
void EntryWindow::markEditedRow() {
    GridTable& rows = grid().table();
    const int marks = rows.fieldIndex(editMarkField), seen = m_seenRow.row, current = rows.currentRow();
    const bool changed =
        marks >= 0 && rows.Modify && rows.rowId(seen) == m_seenRow.id && cellsOf(rows, seen) != m_seenRow.cells;
    const bool waits = changed && isStillTyped(rows, seen);
    if (changed && !waits) rows.setCell(marks, seen, editMark.toString());
    if (waits && seen == current) return;
    m_seenRow = {current, rows.rowId(current), marks >= 0 ? cellsOf(rows, current) : QStringList()};
}

void EntryWindow::markSaved() {
    grid().table().Modify = FormInfo.MasterColumn.Modify = false;
    markEditedRow();
}

void EntryWindow::titleClicked(TZyColumn& column) {
    GridTable& rows = grid().table();
    if (m_look.takesClick(column)) return;
    const QString field = column.FieldName.trimmed();
    if (!m_rules.hasTools || field.isEmpty()) return;
    markEditedRow();
    orderBy(state, field);
    const bool ascending = (state.LastOrder == 1) != m_rules.sortsDownFirst;
    markSorted(rows, column, ascending);

    // The row that waits for typing stays the last: above it, it would count as an incomplete one.
    const int last = rows.rowCount() - 1,
              waiting = rows.CanSaveRow(last) && !isUntouched(rows, last) ? 0 : rows.rowId(last);
    SortGridByColumn(rows, column.RealCol(), ascending);
    std::vector<int> order(size_t(last), 0);
    std::iota(order.begin(), order.end(), 1);
    std::ranges::stable_partition(order, [&](int row) { return rows.rowId(row) != waiting; });
    arrangeWholeRows(rows, order);
    if (!m_searchStrip->EdtSearch->text().isEmpty()) narrowToSearch();
    cursorMoved(rows.currentCol(), rows.currentRow());
}

void EntryWindow::toggleRowColor() {
    GridTable& rows = grid().table();
    rows.setRowColor(rows.currentRow(), rows.rowState(rows.currentRow()).Color == white ? rows.HighColor : white);
}

void EntryWindow::focusGrid() {
    grid().setFocus();
}

// Empties the grid behind a failed load: rows that came in part, or without their computed cells, mustn't be saved.
void EntryWindow::dropRows() {
    emptyGrid(grid().table());
    markSaved();
}

void EntryWindow::rowsReplaced() {
    m_rowsAreNew = true;
    typist().sheetWasRead();
    const QSignalBlocker silent(m_searchStrip->EdtSearch);
    if (m_searchStrip->EdtSearch->text().isEmpty()) return;
    m_searchStrip->EdtSearch->clear();
    narrowToSearch();
}

void EntryWindow::narrowToSearch() {
    GridTable& rows = grid().table();
    const QString typed = m_searchStrip->EdtSearch->text();
    const int shown = showRowsWith(rows, typed, FormInfo.TableName.contains(u"material", Qt::CaseInsensitive));
    if (shown > 0) rows.placeCursor(rows.currentCol(), shownRowNear(rows, typed.isEmpty() ? rows.currentRow() : 1));
    rows.updateTotals();
    followRow();
}

bool EntryWindow::takeKey(const QKeyEvent& event) {
    const int key = event.key();
    const bool leaves = key == Qt::Key_Escape || (key == Qt::Key_F4 && event.modifiers() == Qt::AltModifier);
    const bool passes = key == Qt::Key_Left || key == Qt::Key_Tab || key == Qt::Key_Backtab;
    m_skips = leaves && !m_rules.hasTabs ? Skips::AllScripts : passes ? Skips::ExitScripts : Skips::Nothing;
    state.ArrowKeyGD = false;
    if (directTyping(event)) return true;
    if (typesIntoRows(event, focusWidget(), grid().table())) {
        if (!state.hadChanges) state.hadChanges = grid().table().Modify;
        grid().table().Modify = true;
    }
    QTabBar* tabs = m_tabs ? m_tabs : m_columnTabs;
    if (tabs && event.modifiers().testFlag(Qt::ControlModifier) && (key == Qt::Key_Tab || key == Qt::Key_Backtab)) {
        const bool back = key == Qt::Key_Backtab || event.modifiers().testFlag(Qt::ShiftModifier);
        m_skips = Skips::Nothing;
        tabs->setCurrentIndex((tabs->currentIndex() + (back ? tabs->count() - 1 : 1)) % tabs->count());
        return true;
    }
    if (heldKeys(event)) return false;
    if (m_searchStrip->isVisible()) {
        if (takeSearchKey(event)) return typist().userMovedCursor(), true;  // the user looked for the row
        const bool nothingFound = shownRowNear(grid().table(), 1) == 0;
        if (nothingFound && grid().hasKeyboard() && key != Qt::Key_Escape)
            return true;  // the key would go into a hidden row
    }
    return typist().goPastLastRow(event);
}

int EntryWindow::untouchedFrom() const {
    const GridTable& rows = grid().table();
    if (rows.Modify || rows.Readonly || isBusy()) return 0;
    const int last = rows.rowCount() - 1;
    return last > 0 && isUntouched(rows, last) ? last : last + 1;
}

bool EntryWindow::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress && watched->isWidgetType() &&
        static_cast<QWidget*>(watched)->window() == this) {
        m_skips = Skips::Nothing;
        if (watched == m_background) showMaximized();
        if (watched == m_picture && !m_rules.hasPicturePane) return pictureClicked(), true;
    }
    if (event->type() == QEvent::MouseButtonRelease && watched == grid().viewport()) {
        const auto* click = static_cast<QMouseEvent*>(event);
        const QRect number = grid().cellRect(0, grid().table().currentRow());
        if (click->button() == Qt::LeftButton && number.contains(click->position().toPoint())) toggleRowColor();
    }
    return FormFrame::eventFilter(watched, event);
}

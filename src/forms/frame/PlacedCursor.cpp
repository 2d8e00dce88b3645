/*
 * Remembers whether the program or the user brought the grid's cursor to a filled row, so that a
 * code typed there can be told from one meant to replace it. Commands are framed by commandStarts
 * and commandEnded, which compare the place before and after. Keys must pass through hear before
 * the grid takes them, since it judges the cell that the last step left. The resulting flags are
 * read by replacesCode and goToRowToDelete, and the free functions below choose, confirm or reach
 * a row.
 */
#include "forms/frame/PlacedCursor.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/ProposedRow.h"
#include "session/Texts.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QKeyEvent>
#include <QTimer>

namespace {

bool goesElsewhere(const QKeyEvent& key) {
    switch (key.key()) {
        case Qt::Key_Up:
        case Qt::Key_Down:
        case Qt::Key_Left:
        case Qt::Key_Right:
        case Qt::Key_Home:
        case Qt::Key_End:
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
        case Qt::Key_Backtab:
        case Qt::Key_F2:
            return true;
        default:
            // Shift+Tab may arrive as Key_Backtab or as Key_Tab with the modifier. Plain Tab leads
            // onward and doesn't count.
            return key.key() == Qt::Key_Tab && key.modifiers().testFlag(Qt::ShiftModifier);
    }
}

// What a row stands for: its first cell that can be typed, unless that only adds to what stands before it.
bool namesRow(const GridTable& rows, const TZyColumn& column) {
    bool isNamed = false;
    for (const int index : rows.screenColumns()) {
        if (index == 0) continue;
        const TZyColumn& first = rows.column(index);
        // The first typable column decides, and the loop ends there. If a read-only column without
        // IsNull stands before it, a typable one with IsNull is only an addition, and no column
        // names the row.
        if (!first.ReadOnly) return &first == &column && !(isNamed && first.IsNull);
        isNamed = isNamed || !first.IsNull;
    }
    return false;
}

}  // namespace

PlacedCursor::Place PlacedCursor::here() const {
    const GridTable& rows = m_grid.table();
    return {rows.rowId(rows.currentRow()), !holdsOnlyProposals(rows, rows.currentRow())};
}

void PlacedCursor::compare() {
    // The column is no part of a place: a command that only moves along the row leaves both flags
    // as they were.
    if (const Place now = here(); now != m_before) m_isPlaced = now.isFilled, m_isScanned = false;
}

void PlacedCursor::commandStarts() {
    m_before = here();
    // The mark lasts for one command: delete, delete keeps it for the second, but delete, save,
    // delete loses it.
    m_followsDeletion = std::exchange(m_deletes, false);
}

void PlacedCursor::noteCell() {
    m_cell = {m_grid.table().currentRow(), m_grid.table().currentCol()};
    m_isMoving = false;
}

void PlacedCursor::commandEnded() {
    compare();
    // Must follow compare(), which would set the flag again for the filled row that was pointed
    // out.
    if (std::exchange(m_isPointedOut, false)) m_isPlaced = false;
    noteCell();
}

void PlacedCursor::pointsOut(int row) {
    m_isPointedOut = row != m_grid.table().currentRow();
}

void PlacedCursor::opened() {
    m_isPlaced = here().isFilled;
    m_isScanned = false;
    noteCell();
}

void PlacedCursor::scanned() {
    const TZyColumn* column = m_grid.table().ColumnByCol(m_grid.table().currentCol());
    // Both flags get the same value, so isPlaced() answers false after a scan while
    // replacesCode(), which reads m_isPlaced alone, still works.
    m_isPlaced = m_isScanned = !column || !namesRow(m_grid.table(), *column);  // an unknown barcode is to be replaced
    noteCell();
}

void PlacedCursor::hear(const QKeyEvent& key) {
    // The grid pastes only after this method has returned, so the effect of a paste is first seen
    // at the next key.
    if (std::exchange(m_pastes, false)) compare();
    const bool wasMoved = m_cell != std::pair(m_grid.table().currentRow(), m_grid.table().currentCol());
    // While m_isMoving is set, an earlier key may have moved the cursor before its timer noted the
    // cell. Without this check fast typing would pass for a click.
    if (wasMoved && !m_isMoving) userWent();  // by no key or command
    m_isMoving = true;
    // Runs when control is back in the event loop, so that the cell is noted after the grid has
    // handled the key.
    QTimer::singleShot(0, &m_grid, [this] { noteCell(); });
    if (!m_grid.hasKeyboard()) return;
    m_pastes = key.matches(QKeySequence::Paste);
    if (m_pastes) m_before = here();
    // Enter has led him on into the row that waits for typing: whatever is typed there goes on with this one.
    const bool goesOn = m_isPlaced && !m_grid.isEditing() && !here().isFilled;
    if (goesOn || goesElsewhere(key)) userWent();
}

bool PlacedCursor::replacesCode(const QKeyEvent& key) const {
    const GridTable& rows = m_grid.table();
    const TZyColumn* column = m_grid.table().ColumnByCol(rows.currentCol());
    if (!m_isPlaced || !column || !typesText(key)) return false;
    if (!m_grid.hasKeyboard() || m_grid.isEditing() || rows.Readonly || !rows.AdvOptions.testFlag(CanExtend))
        return false;
    const QString text = column->Value().trimmed();
    // A cell that still holds its column's default counts as empty: with default "1", typing over
    // "1" replaces no code.
    return !text.isEmpty() && text != column->Default.trimmed() && namesRow(rows, *column);
}

bool PlacedCursor::goToRowToDelete() {
    GridTable& rows = m_grid.table();
    const int row = rowToDelete(rows);
    const bool isUnsought = m_isPlaced && !m_followsDeletion && !isUntouched(rows, row);
    // Asks if another row than the cursor's would go, or if the program chose the row and no
    // deletion came just before. After a refusal the cursor stays and m_deletes isn't set.
    if ((row != rows.currentRow() || isUnsought) && !confirmDeletion(rows, row)) return false;
    rows.placeCursor(rows.currentCol(), row);
    return m_deletes = true;
}

int rowToDelete(const GridTable& rows) {
    const int row = rows.currentRow();
    // With 6 rows and the cursor on row 5, which holds only proposals, the answer is 4. Row 1 is
    // kept even then, so row 0 is never chosen.
    return row > 1 && row == rows.rowCount() - 1 && holdsOnlyProposals(rows, row) ? row - 1 : row;
}

bool confirmDeletion(const GridTable& rows, int row) {
    static constexpr Phrase question{u"سطر «%1» حذف شود؟", u"Delete the row \"%1\"?", u"هل يحذف السطر «%1»؟"};
    QStringList cells;
    for (const int index : rows.screenColumns())
        if (const QString text = index > 0 ? rows.cell(index, row).trimmed() : QString(); !text.isEmpty())
            cells << text;
    // The first two filled cells name the row. One without any text is deleted without a question.
    return cells.isEmpty() || confirm(question.text().arg(cells.mid(0, 2).join(u' ')));
}

bool goToNewRow(TZyStringGrid& grid, const std::function<void()>& endRow) {
    GridTable& rows = grid.table();
    const int col = rows.currentCol();
    if (!grid.finishEdit()) return false;
    rows.placeCursor(col, rows.rowCount() - 1);
    if (!holdsOnlyProposals(rows, rows.currentRow())) endRow();
    // The count is read again, since endRow() may have added a row behind the one just visited.
    rows.placeCursor(col, rows.rowCount() - 1);
    return holdsOnlyProposals(rows, rows.currentRow());
}

// Keys and mouse of the grids. Each handler may run scripts that close the window, so nothing of the grid is touched
// after a call of the protocol without asking whether it still lives.
#include "toolkit/fields/FarsiCalendar.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/GridInplaceEdit.h"
#include "toolkit/grids/ZyVelmoraGrid.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Theme.h"
#include "toolkit/table/UntouchedRow.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QScrollBar>
#include <QToolTip>

bool TZyVelmoraGrid::move(int col, int row) {
    const QPointer<TZyVelmoraGrid> alive(this);
    const bool moved = m_protocol->select(col, row);
    if (alive) settle();
    return moved && alive;
}

int TZyVelmoraGrid::nextRow(int row, int step) const {
    int next = row + step;
    while (next > 0 && next < m_geometry.rowCount() && m_geometry.rowHeight(next) == 0) next += step > 0 ? 1 : -1;
    return next > 0 && next < m_geometry.rowCount() ? next : row;
}

// Shortcuts of the window start without a key press: a pasted or picked value is completed when they are asked for.
bool TZyVelmoraGrid::event(QEvent* event) {
    if (event->type() == QEvent::ShortcutOverride && hasFocus() && mayStartCommand(*static_cast<QKeyEvent*>(event))) {
        const QPointer<TZyVelmoraGrid> alive(this);
        Q_EMIT m_editor->commandKey();
        if (!alive) return true;
    }
    if (event->type() != QEvent::InputMethod) return QAbstractScrollArea::event(event);
    pressLetters(*this, static_cast<QInputMethodEvent*>(event)->commitString());
    return true;
}

void TZyVelmoraGrid::keyPressEvent(QKeyEvent* event) {
    const QPointer<TZyVelmoraGrid> alive(this);
    settle();
    const bool used = pressKey(*event);
    event->setAccepted(used);
    if (!used && alive && mayStartCommand(*event)) finishEdit();
    if (alive) settle();
}

void TZyVelmoraGrid::goOn() {
    const QPointer<TZyVelmoraGrid> alive(this);
    const int left = m_table.currentCol();
    m_protocol->enter();
    const TZyColumn* column = alive ? columnAt(m_table.currentCol(), m_table.currentRow()) : nullptr;
    if (column && m_table.currentCol() != left && isPassed(*column)) m_protocol->enter();
}

bool TZyVelmoraGrid::pressKey(QKeyEvent& event) {
    const auto modifiers = heldKeys(event);
    if (modifiers == Qt::AltModifier) return event.key() != Qt::Key_F4;
    if (gridKey(event)) return true;
    const bool pastes = event.matches(QKeySequence::Paste);
    if (pastes || (event.matches(QKeySequence::SelectAll) && !isEditing())) {  // this cell's text, nothing elsewhere
        showEditor();
        if (isEditing()) pastes ? m_editor->pasteCopied() : m_editor->selectAll();
        return true;
    }

    switch (event.key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (modifiers != Qt::NoModifier) return false;
            if (m_table.AdvOptions & EnterNext) return goOn(), true;
            if (!isEditing()) return !finishEdit();  // the window's own Enter
            m_protocol->storeEditor();
            if (m_protocol->hasFault()) return finishEdit(), true;
            closeEditor();
            return true;
        case Qt::Key_Escape:
            return cancelEdit();
        case Qt::Key_F2:
            return modifiers == Qt::NoModifier && m_protocol->acceptsKeys() && pressF2();
        default:
            break;
    }
    if (moveByKey(event)) return true;
    if (event.key() == Qt::Key_Insert && modifiers == Qt::NoModifier && m_table.AdvOptions & CanExtend)
        return beginRow(1), true;
    if (!m_protocol->acceptsKeys()) return false;
    if ((event.key() == Qt::Key_Delete || event.key() == Qt::Key_Backspace) && modifiers == Qt::NoModifier) {
        if (bindEditor(true)) m_editor->setShownText(QString());
        return true;
    }
    if (!typesText(event)) return false;
    if (const TZyColumn* picture = columnAt(m_table.currentCol(), m_table.currentRow());
        picture && picture->ColumnType == EtImage && m_table.AdvOptions & EnterNext) {
        const QPointer<TZyVelmoraGrid> alive(this);
        m_protocol->enter();  // a figure is meant for the next cell that takes one
        if (!alive) return true;
        settle();
    }
    const QString text = event.text();
    QChar letter = text[0];
    const KeyAnswer answer = m_protocol->character(letter);
    if (answer == KeyAnswer::Edit && bindEditor(true)) m_editor->typeText(letter + text.mid(1));
    return answer != KeyAnswer::Ignored;
}

bool TZyVelmoraGrid::moveByKey(const QKeyEvent& event) {
    const int col = m_table.currentCol(), row = m_table.currentRow();
    const int lastCol = m_geometry.columnCount() - 1, lastRow = m_geometry.rowCount() - 1;
    const auto modifiers = heldKeys(event);
    const bool control = modifiers == Qt::ControlModifier;
    const int forward = layoutDirection() == Qt::RightToLeft ? Qt::Key_Left : Qt::Key_Right;
    if (lastCol < 1 || modifiers & ~(Qt::ControlModifier | Qt::ShiftModifier)) return false;

    switch (event.key()) {
        case Qt::Key_Up:
            move(col, nextRow(row, -1));
            return true;
        case Qt::Key_Down:
            move(col, nextRow(row, 1));
            return true;
        case Qt::Key_PageUp:
        case Qt::Key_PageDown: {
            if (control) return false;  // previous and next document
            const int page = std::max(1, m_geometry.rowsOnPage() - 1);
            const int wanted = event.key() == Qt::Key_PageUp ? std::max(1, row - page) : std::min(lastRow, row + page);
            move(col, m_geometry.rowHeight(wanted) > 0 ? wanted : nextRow(wanted, wanted > row ? 1 : -1));
            return true;
        }
        case Qt::Key_Home:
            control ? move(col, nextRow(0, 1)) : move(1, row);
            return true;
        case Qt::Key_End:
            control ? move(col, nextRow(lastRow + 1, -1)) : move(lastCol, row);
            return true;
        case Qt::Key_Left:
        case Qt::Key_Right: {
            const int step = event.key() == forward ? 1 : -1;
            if (control) {  // the columns slide, the current cell stays
                QScrollBar* bar = horizontalScrollBar();
                bar->setValue(bar->value() + step * m_geometry.columnWidth(m_geometry.firstShownCol()));
            } else if (col + step >= 1 && col + step <= lastCol) {
                move(col + step, row);
            }
            return true;
        }
        case Qt::Key_Tab:
        case Qt::Key_Backtab: {
            if (control) return false;
            return moveByTab(event.key() == Qt::Key_Tab && !(modifiers & Qt::ShiftModifier) ? 1 : -1);
        }
        default:
            return false;
    }
}

// The next screen column that takes a text, from this one on; 0 when the row has none.
int TZyVelmoraGrid::textCell(int col, int row, int step) const {
    const auto takesText = [&](const TZyColumn& column) {
        return !column.ReadOnly && !column.MoveOnly && !(step > 0 && isPassed(column)) &&
               column.ColumnType != EtBoolean && column.ColumnType != EtImage && column.ColumnType != EtMultiMedia;
    };
    for (; col >= 1 && col < m_geometry.columnCount(); col += step)
        if (const TZyColumn* column = columnAt(col, row); column && takesText(*column)) return col;
    return 0;
}

// To the next cell that takes a text, if there are any. Behind the last one comes the next row, which a form may have
// to begin, and behind the row that only waits the next control: what that row needs first is passed by nobody.
bool TZyVelmoraGrid::moveByTab(int step) {
    m_protocol->storeEditor();
    const bool waits = step > 0 && waitsForTyping(m_table, m_table.currentRow());
    const TZyColumn* left = columnAt(m_table.currentCol(), m_table.currentRow());
    if (waits && left && !left->IsNull && left->Value().trimmed().isEmpty()) return leaveByTab(true), true;
    const int lastCol = m_geometry.columnCount() - 1, row = m_table.currentRow(), col = m_table.currentCol() + step;
    const int first = step > 0 ? 1 : lastCol, firstText = textCell(first, row, step);
    const int next = firstText > 0 ? textCell(col, row, step) : col <= lastCol ? col : 0;
    if (next > 0) return move(next, row), true;
    if (const int nextRow = this->nextRow(row, step); nextRow != row) {
        const int text = textCell(first, nextRow, step);
        return move(text > 0 ? text : first, nextRow), true;
    }
    const bool begins = step > 0 && firstText > 0 && !waits && m_table.AdvOptions & CanExtend && m_table.OnEndRow;
    if (!begins) return leaveByTab(step > 0), true;
    if (move(lastCol, row)) m_protocol->enter();
    return true;
}

// After the last cell on to the next control.
void TZyVelmoraGrid::leaveByTab(bool forward) {
    const QPointer<TZyVelmoraGrid> alive(this);
    if (!finishEdit() || !alive) return;
    if (isEditing()) closeEditor();
    QAbstractScrollArea::focusNextPrevChild(forward);
}

bool TZyVelmoraGrid::pressF2() {
    const TZyColumn* column = columnAt(m_table.currentCol(), m_table.currentRow());
    if (!column) return false;
    const QPointer<TZyVelmoraGrid> alive(this);
    const bool combo = column->isCombo(), list = combo || column->ColumnModel == EmListbox;
    const bool choosesDay = column->isDate() && isEditing();
    const bool scripted = m_protocol->pressF2();
    if (!alive) return true;
    if (combo && scripted)
        showList();  // the cell's script has run, and may have filled the list
    else if (list)
        dropDownList();
    else if (!scripted && !choosesDay && bindEditor(false))
        m_editor->goToEnd();
    else if (const auto day = choosesDay && !scripted ? pickDate(this, m_editor->text()) : std::nullopt;
             alive && day && bindEditor(true))
        m_editor->setShownText(*day);
    return true;
}

// An untouched editor that opened by itself doesn't keep Esc from closing the window.
bool TZyVelmoraGrid::cancelEdit() {
    // A refusal may have moved the cursor away from a list: only that keeps its editor.
    if (!isEditing() || (m_editorStays && m_editor->isUntouchedList())) return false;
    m_editor->undoAll();
    const TZyColumn* column = columnAt(m_table.currentCol(), m_table.currentRow());
    const QString stored = column ? m_table.cell(column->index(), m_table.currentRow()) : QString();
    if (column && m_editor->modifiedBefore && ::editorText(*column, stored) == m_editor->text())
        m_table.Modify = *m_editor->modifiedBefore;  // the edit has changed nothing
    m_protocol->undone();
    closeEditor();
    return true;
}

// Ctrl alone goes on to the next field, on the last one of the document to a new row.
void TZyVelmoraGrid::goNextField() {
    const TZyColumn* column = columnAt(m_table.currentCol(), m_table.currentRow());
    if (!column || !column->OnExitColumn) return;
    const int col = m_table.currentCol(), row = m_table.currentRow();
    if (col + 1 < geometryNow().columnCount()) {
        move(col + 1, row);
    } else if (nextRow(row, 1) != row) {
        move(1, nextRow(row, 1));
    } else if (m_table.kind() == TableKind::RecordGrid) {
        m_table.AppendRow();  // stores the open editor first
    }
}

// ---- mouse

// A text that is cut off is shown whole in a tool tip.
bool TZyVelmoraGrid::viewportEvent(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QAbstractScrollArea::viewportEvent(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    const int col = geometryNow().colAt(help->pos().x()), row = m_geometry.rowAt(help->pos().y());
    const TZyColumn* column = col > 0 && row > 0 ? columnAt(col, row) : nullptr;
    const QString text = column ? shownText(*column, textAt(col, row)) : QString();
    const bool cut =
        column && QFontMetrics(columnFont(*column)).horizontalAdvance(text) >
                      (m_geometry.cell(col, row) & m_geometry.scrolledArea()).width() - 2 * Measure::cellMargin;
    if (cut)
        QToolTip::showText(help->globalPos(), text, viewport(), m_geometry.cell(col, row));
    else
        QToolTip::hideText();
    return true;
}

// The column whose far edge is under the pointer, in the titles only.
int TZyVelmoraGrid::columnEdgeAt(const QPoint& position) {
    constexpr int reach = 4;
    if (geometryNow().rowAt(position.y()) != 0) return -1;
    const int before = layoutDirection() == Qt::RightToLeft ? reach : -reach;
    const int col = m_geometry.colAt(position.x() + before);
    if (col < 0) return -1;
    const QRect cell = m_geometry.cell(col, 0);
    const int edge = layoutDirection() == Qt::RightToLeft ? cell.left() : cell.right();
    return std::abs(position.x() - edge) <= reach ? col : -1;
}

// The user had the clicked row before his eyes. Clicks that the program sends itself always count.
bool TZyVelmoraGrid::isAimed(const QMouseEvent& click) {
    return !click.spontaneous() || m_seen.areThere(m_table, geometryNow());
}

// Leads to the new row at the end: to its first cell, or to `col` where the first one proposes a value.
void TZyVelmoraGrid::beginRow(int col) {
    QKeyEvent down(QEvent::KeyPress, Qt::Key_Down, Qt::NoModifier);  // Down behind the last row begins a new row
    const int lastRow = m_table.rowCount() - 1;
    if (!move(m_table.currentCol(), lastRow) || !finishEdit()) return;
    const QPointer<TZyVelmoraGrid> alive(this);
    if (!waitsForTyping(m_table, lastRow)) QCoreApplication::sendEvent(this, &down);
    const int newRow = alive ? m_table.currentRow() : 0, first = newRow > 0 ? textCell(1, newRow, 1) : 0;
    if (first == 0 || !waitsForTyping(m_table, newRow)) return;
    m_table.placeCursor(first, newRow);
    const int wanted = textAt(first, newRow).isEmpty() ? first : textCell(std::max(col, first), newRow, 1);
    if (wanted > first) move(wanted, newRow);
}

void TZyVelmoraGrid::mousePressEvent(QMouseEvent* event) {
    settle();
    m_pressed = {-1, -1};
    const QPoint position = event->position().toPoint();
    // The menu is about the row that it opens on.
    const bool opensMenu = event->button() == Qt::RightButton && contextMenuPolicy() == Qt::CustomContextMenu;
    if (const int row = m_geometry.rowAt(position.y()); opensMenu && row > 0) move(m_table.currentCol(), row);
    if (event->button() != Qt::LeftButton) return;
    m_resizedCol = columnEdgeAt(position);
    if (m_resizedCol >= 0) {
        m_resizeFrom = position.x();
        m_resizeWidth = m_geometry.columnWidth(m_resizedCol);
        m_table.Resizing = true;
        return;
    }
    const int row = m_geometry.rowAt(position.y());
    int col = m_geometry.colAt(position.x());
    const int lastRow = m_table.rowCount() - 1;
    if (row < 0 && m_table.AdvOptions & CanExtend && position.y() > m_geometry.row(lastRow).bottom())
        return beginRow(col);
    if (row < 0 || col < 0) return;
    if (row > 0 && col == 0) col = m_table.currentCol();  // a row number chooses its row
    m_pressed = {col, row};
    if (row == 0) return;
    if (!isAimed(*event)) {  // an unaimed click only moves the cursor: it ticks and opens nothing
        m_pressed = {-1, -1};
        move(col, row);
        return;
    }
    m_pressedCurrent = col == m_table.currentCol() && row == m_table.currentRow();
    if (!m_pressedCurrent) {
        move(col, row);
        return;
    }
    if (!cellButtonRect().contains(position)) return;
    m_pressed = {-1, -1};
    if (cellButton() == CellButton::List)
        dropDownList();
    else
        m_protocol->buttonClick();
}

void TZyVelmoraGrid::mouseMoveEvent(QMouseEvent* event) {
    const QPoint position = event->position().toPoint();
    if (m_resizedCol >= 0) {
        const int travel = position.x() - m_resizeFrom;
        columnResized(m_resizedCol,
                      std::abs(m_resizeWidth + (layoutDirection() == Qt::RightToLeft ? -travel : travel)));
        return arrangeLater();
    }
    if (event->buttons() & Qt::LeftButton && m_pressed.y() > 0) {
        const int col = geometryNow().colAt(position.x()), row = m_geometry.rowAt(position.y());
        if (col > 0 && row > 0) blockDragged(col, row);
        return;
    }
    viewport()->setCursor(columnEdgeAt(position) >= 0 ? Qt::SplitHCursor : Qt::ArrowCursor);
}

void TZyVelmoraGrid::mouseReleaseEvent(QMouseEvent* event) {
    const QPointer<TZyVelmoraGrid> alive(this);
    const QPoint position = event->position().toPoint();
    const bool resized = std::exchange(m_resizedCol, -1) >= 0;
    const QPoint cell(geometryNow().colAt(position.x()), m_geometry.rowAt(position.y()));
    const bool click = !resized && m_pressed.x() >= 0 && cell == m_pressed;
    m_pressed = {-1, -1};
    if (click && cell.y() == 0) {
        titleClicked(cell.x());
    } else if (click) {
        const TZyColumn* column = columnAt(cell.x(), cell.y());
        if (column && column->ColumnType == EtBoolean)
            m_protocol->toggleCheck();
        else if (m_pressedCurrent)
            showEditor();
    }
    if (alive) mouseReleased();
}

void TZyVelmoraGrid::mouseDoubleClickEvent(QMouseEvent* event) {
    settle();
    if (event->button() != Qt::LeftButton || m_geometry.rowAt(event->position().toPoint().y()) <= 0) return;
    if (!isAimed(*event)) return;
    Q_EMIT doubleClicked(m_table.currentCol(), m_table.currentRow());
}

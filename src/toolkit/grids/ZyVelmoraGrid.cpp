// The grid as a face of its table: geometry, scrolling, the in-place editor. Changes of the table may come by the
// thousand and from inside our own event handlers, so they only leave marks; settle() does the work once.
#include "toolkit/grids/ZyVelmoraGrid.h"

#include "session/Services.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/fields/RefusedText.h"
#include "toolkit/grids/GridInplaceEdit.h"
#include "toolkit/grids/GridReader.h"
#include "toolkit/grids/PickListPopup.h"
#include "toolkit/grids/WordWidths.h"
#include "toolkit/look/Theme.h"
#include "toolkit/table/TypedKeys.h"

#include <QApplication>
#include <QPointer>
#include <QScrollBar>
#include <QTimer>

TZyVelmoraGrid::TZyVelmoraGrid(std::unique_ptr<GridTable> own, GridTable* shared, QWidget* parent)
    : QAbstractScrollArea(parent),
      m_own(std::move(own)),
      m_table(m_own ? *m_own : *shared),
      m_editor(new TGridInplaceEdit(viewport())),
      m_aboveBar(new QWidget(this)),
      m_belowBar(new QWidget(this)),
      m_rowHeight(Measure::row) {
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_InputMethodEnabled);
    viewport()->setMouseTracking(true);
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    m_editor->hide();
    for (const auto& [filler, side] : {std::pair(m_aboveBar, Qt::AlignTop), std::pair(m_belowBar, Qt::AlignBottom)}) {
        filler->setBackgroundRole(QPalette::AlternateBase);
        filler->setAutoFillBackground(true);
        addScrollBarWidget(filler, side);
    }
    connect(m_editor, &TGridInplaceEdit::typed, this, [this] {
        if (!m_editor->modifiedBefore) m_editor->modifiedBefore = m_table.Modify;
        placeEditor();
        m_protocol->edited();
    });
    connect(m_editor, &TGridInplaceEdit::messageWanted, this, [this](const QString& text) { showMessage(text); });
    connect(m_editor, &TGridInplaceEdit::controlTapped, this, &TZyVelmoraGrid::goNextField);
    connect(m_editor, &TGridInplaceEdit::commandKey, this, [this] {
        const QPointer<TZyVelmoraGrid> alive(this);
        if (finishEdit() || !alive) return;
        m_editor->refusedCommand = true;  // the window gets the same key next, and must not run its command
        QTimer::singleShot(0, m_editor, [this] { m_editor->refusedCommand = false; });
    });
    connect(m_editor, &TGridInplaceEdit::focusGained, this, [this] { updateRow(m_table.currentRow()); });
    connect(m_editor, &TGridInplaceEdit::focusLost, this, &TZyVelmoraGrid::leave);
}

TZyVelmoraGrid::~TZyVelmoraGrid() {
    m_editor->disconnect(this);  // the editor is deleted after this grid, and would still report its lost focus
    if (m_list) m_list->disconnect(this);
    if (m_table.face() == this) m_table.setFace(nullptr);
}

void TZyVelmoraGrid::start() {
    m_table.setFace(this);
    m_table.measureText = [widths = WordWidths()](const TZyColumn& column, QStringView text) mutable {
        return widths.of(column, text);
    };
    m_protocol.reset(new SelectionProtocol(m_table, *this));
    letReadersIn(*this);
    arrangeLater();
}

void TZyVelmoraGrid::setDefaultRowHeight(int height) {
    m_rowHeight = height;
    arrangeLater();
}

void TZyVelmoraGrid::setEmptyNote(const QString& sentence, const QString& help) {
    m_emptySentence = sentence;
    m_emptyHelp = help;
    viewport()->update();
}

GridGeometry& TZyVelmoraGrid::geometryNow() {
    if (!m_arrangeDue) measureChanged(m_geometry);
    if (std::exchange(m_arrangeDue, false)) {
        arrange(m_geometry);
        m_geometry.scrollTo(horizontalScrollBar()->value(), verticalScrollBar()->value());
    }
    return m_geometry;
}

void TZyVelmoraGrid::arrangeLater() {
    m_arrangeDue = true;
    viewport()->update();
    later();
}

// Titles and totals are painted again, the rows only where they changed: a key costs no more on a full screen.
void TZyVelmoraGrid::later() {
    const QRegion whole(viewport()->rect());
    viewport()->update(m_table.rowCount() > 2 ? whole - m_geometry.rowsArea() : whole);  // 2: may show the empty note
    if (std::exchange(m_laterPosted, true)) return;
    QTimer::singleShot(0, this, &TZyVelmoraGrid::settle);
}

void TZyVelmoraGrid::settle() {
    if (std::exchange(m_totalsDue, false)) m_table.updateTotals();
    m_laterPosted = false;
    GridGeometry& geometry = geometryNow();
    QScrollBar* across = horizontalScrollBar();
    QScrollBar* down = verticalScrollBar();
    across->setSingleStep(40);
    across->setPageStep(viewport()->width());
    across->setRange(0, geometry.mostScrollX());
    const QRect area = geometry.rowsArea();
    m_aboveBar->setFixedHeight(area.top());  // the bar is as long as the rows
    m_belowBar->setFixedHeight(std::max(0, viewport()->height() - area.top() - area.height()));
    down->setSingleStep(m_rowHeight);
    down->setPageStep(area.height());
    down->setRange(0, geometry.mostScrollY());
    if (std::exchange(m_cursorDue, false)) {
        const QPoint wanted = geometryNow().scrollFor(m_table.currentCol(), m_table.currentRow());
        across->setValue(wanted.x());
        down->setValue(wanted.y());
        if (hasKeyboard()) setKeyboardForField(keyboard() == laEnglish);
    }
    if (std::exchange(m_editorDue, false) && hasKeyboard()) bindEditor(true);
    placeEditor();
}

QRect TZyVelmoraGrid::cellRect(int col, int row) {
    settle();
    return m_geometry.cell(col, row);
}

void TZyVelmoraGrid::resizeEvent(QResizeEvent* event) {
    QAbstractScrollArea::resizeEvent(event);
    arrangeLater();
}

void TZyVelmoraGrid::scrollContentsBy(int, int) {
    geometryNow().scrollTo(horizontalScrollBar()->value(), verticalScrollBar()->value());
    placeEditor();
    viewport()->update();
}

void TZyVelmoraGrid::changeEvent(QEvent* event) {
    QAbstractScrollArea::changeEvent(event);
    if (event->type() == QEvent::LayoutDirectionChange || event->type() == QEvent::PaletteChange) arrangeLater();
}

void TZyVelmoraGrid::updateRow(int row) {
    if (m_arrangeDue || row < m_geometry.firstShownRow() || row > m_geometry.lastShownRow()) return;
    viewport()->update(m_geometry.row(row).adjusted(0, -1, 0, 1));
}

// ---- the table speaks

void TZyVelmoraGrid::cellChanged(int column, int row) {
    updateRow(row);
    // Totals of other columns may change, too: quantities count once their row is complete.
    if (m_table.column(column).FooterKind != fkNone && !std::exchange(m_totalsDue, true)) later();
    if (row == m_table.currentRow()) Q_EMIT currentRowEdited(column);
    const TZyColumn* edited = isEditing() ? columnAt(m_table.currentCol(), m_table.currentRow()) : nullptr;
    if (!edited || edited->index() != column || row != m_table.currentRow()) return;
    const QString text = ::editorText(*edited, m_table.cell(column, row));
    if (text == m_editor->text()) return;
    m_editor->setText(text);  // a script changed the cell below the editor
    m_editor->enterAnew();
}

void TZyVelmoraGrid::rowsChanged() {
    m_totalsDue = true;
    arrangeLater();
}

void TZyVelmoraGrid::columnsChanged() {
    m_totalsDue = true;  // hidden columns have none
    arrangeLater();
}

void TZyVelmoraGrid::footerChanged(TZyColumn&) {
    later();
}

void TZyVelmoraGrid::cursorMoved() {
    const QPoint cursor(m_table.currentCol(), m_table.currentRow());
    if (cursor == m_shownCursor) return;
    updateRow(m_shownCursor.y());
    updateRow(cursor.y());
    m_shownCursor = cursor;
    m_cursorDue = true;
    m_editorDue = false;  // the editor was wanted for the cell before
    if (isEditing()) closeEditor();
    later();
    Q_EMIT currentChanged(cursor.x(), cursor.y());
}

// ---- the editor

bool TZyVelmoraGrid::isEditing() const {
    return m_editor->isVisibleTo(viewport());
}

bool TZyVelmoraGrid::hasKeyboard() const {
    return hasFocus() || m_editor->hasFocus() || (m_list && m_list->isVisible());
}

std::optional<QString> TZyVelmoraGrid::editorText() {
    return isEditing() ? std::optional(m_editor->text()) : std::nullopt;
}

void TZyVelmoraGrid::closeEditor() {
    // Not hasFocus(): after a picker has closed, the window may not be active again yet.
    if (window()->focusWidget() == m_editor) setFocus(Qt::OtherFocusReason);
    m_editor->hide();
    typedKeys().text.clear();
    updateRow(m_table.currentRow());
}

bool TZyVelmoraGrid::finishEdit() {
    if (m_editor->refusedCommand) return false;
    const QPointer<TZyVelmoraGrid> alive(this);
    const bool changed = m_protocol->hasEdit(), finished = !changed || m_protocol->finishEdit();
    if (!alive) return finished;
    if (isEditing() && !m_protocol->hasFault()) closeEditor();
    if (changed && finished) m_table.updateTotals();
    return finished;
}

void TZyVelmoraGrid::closeEditor(bool store) {
    const QPointer<TZyVelmoraGrid> alive(this);
    if (store) m_protocol->finishEdit();  // a ticked box has no editor, but a script to run
    if (alive && isEditing()) closeEditor();
}

void TZyVelmoraGrid::openEditor() {
    m_editorDue = true;
    later();
}

void TZyVelmoraGrid::keepEditorOpen(bool on) {
    m_editorStays = on;
    if (on) openEditor();
}

void TZyVelmoraGrid::showMessage(const QString& text) {
    ShowInfoBox(text);
}

// A click or key may have given the keyboard to another control: the cursor is back before the message comes.
void TZyVelmoraGrid::showFault(const QString& why) {
    m_editor->refuse();
    if (isCursorTakenBack()) return;  // told when the row is left or saved
    if (window()->focusWidget() == m_editor) return ShowInfoBox(why);
    const auto comeBack = [this, why] {
        if (!isVisible() || !isEditing()) return;
        takeCursorBack(*m_editor);
        ShowInfoBox(why);
    };
    QMetaObject::invokeMethod(this, comeBack, Qt::QueuedConnection);
}

void TZyVelmoraGrid::showEditor() {
    settle();
    bindEditor(false);
}

bool TZyVelmoraGrid::bindEditor(bool typing) {
    const TZyColumn* column = columnAt(m_table.currentCol(), m_table.currentRow());
    if (!column || !m_protocol->canEdit()) return false;
    if (isEditing()) {
        if (!typing) m_editor->keepArrows();
        return true;
    }
    const QString stored = textAt(m_table.currentCol(), m_table.currentRow());
    const bool clicked = m_pressed == QPoint(m_table.currentCol(), m_table.currentRow());
    using Start = TGridInplaceEdit::Start;
    m_editor->bind(*column, ::editorText(*column, stored), layoutDirection(),
                   !typing   ? Start::Editing
                   : clicked ? Start::Clicking
                             : Start::Typing);
    m_editor->show();
    placeEditor();
    if (hasKeyboard()) m_editor->setFocus(Qt::OtherFocusReason);
    updateRow(m_table.currentRow());
    return true;
}

QRect TZyVelmoraGrid::withoutLines(const QRect& cell) const {
    return layoutDirection() == Qt::RightToLeft ? cell.adjusted(1, 0, 0, -1) : cell.adjusted(0, 0, -1, -1);
}

// The text in the editor stands where the cell shows it: QLineEdit keeps 2 pixels on each side for itself, 2 more
// behind a text at the right, and stands one line lower.
void TZyVelmoraGrid::placeEditor() {
    if (!isEditing()) return;
    const QRect cell = withoutLines(geometryNow().cell(m_table.currentCol(), m_table.currentRow()));
    const int margin = Measure::cellMargin - 2;
    QRect place = cell.adjusted(margin, 1, -margin, -2);
    if (m_editor->alignment() & Qt::AlignRight) place.setRight(place.right() + 2);
    const QRect button = cellButtonRect();
    if (!button.isEmpty()) {
        const int taken = button.width();
        // A longer text takes the free side too, or its start would be hidden while the caret is at its end.
        const int wanted = m_editor->fontMetrics().horizontalAdvance(m_editor->text()) + 6;
        const bool centred = m_editor->alignment() & Qt::AlignHCenter && wanted <= place.width() - 2 * taken;
        if (centred || button.left() < cell.center().x()) place.setLeft(place.left() + taken);
        if (centred || button.left() > cell.center().x()) place.setRight(place.right() - taken);
    }
    m_editor->setGeometry(place);
    const QRect free = m_geometry.scrolledArea();
    if (free.contains(place))
        m_editor->clearMask();  // an editor that is scrolled away must not cover titles or totals
    else
        m_editor->setMask(QRegion((free & place).translated(-place.topLeft())) + QRegion(-1, -1, 1, 1));
}

TZyVelmoraGrid::CellButton TZyVelmoraGrid::cellButton() const {
    const TZyColumn* column = columnAt(m_table.currentCol(), m_table.currentRow());
    if (!column || !hasKeyboard() || !m_protocol->canEdit()) return CellButton::None;
    if (column->isCombo() || column->ColumnModel == EmListbox) return CellButton::List;
    return column->buttonHandler() ? CellButton::Dots : CellButton::None;
}

QRect TZyVelmoraGrid::cellButtonRect() const {
    if (cellButton() == CellButton::None) return {};
    const QRect cell = m_geometry.cell(m_table.currentCol(), m_table.currentRow());
    constexpr int width = 20;
    return layoutDirection() == Qt::RightToLeft ? QRect(cell.left(), cell.top(), width, cell.height())
                                                : QRect(cell.right() + 1 - width, cell.top(), width, cell.height());
}

void TZyVelmoraGrid::dropDownList() {
    const QPointer<TZyVelmoraGrid> alive(this);
    settle();
    if (!bindEditor(true)) return;
    m_protocol->dropDown();
    if (alive) showList();
}

void TZyVelmoraGrid::showList() {
    const TZyColumn* column = columnAt(m_table.currentCol(), m_table.currentRow());
    if (!column || column->PickList.isEmpty() || !bindEditor(true)) return;
    if (!m_list) {
        m_list = new PickListPopup(this);
        connect(m_list, &PickListPopup::chosen, this, &TZyVelmoraGrid::choose);
        connect(m_list, &PickListPopup::closed, this, [this] {
            if (isVisible()) (isEditing() ? m_editor : static_cast<QWidget*>(this))->setFocus(Qt::PopupFocusReason);
        });
    }
    const QRect cell = m_geometry.cell(m_table.currentCol(), m_table.currentRow());
    m_list->open(column->PickList, m_editor->text(), QRect(viewport()->mapToGlobal(cell.topLeft()), cell.size()));
}

// The item's place counts, not its text: two names may be alike.
void TZyVelmoraGrid::choose(int index, const QString& text) {
    const TZyColumn* column = columnAt(m_table.currentCol(), m_table.currentRow());
    if (!column) return;
    const bool coded = column->ColumnType == EtNumber && column->isCombo();
    m_protocol->changeCell(!coded                             ? text
                           : index < column->IndexList.size() ? column->IndexList[index]
                                                              : QString::number(index));
    m_protocol->edited();
}

// ---- focus

void TZyVelmoraGrid::focusInEvent(QFocusEvent* event) {
    QAbstractScrollArea::focusInEvent(event);
    if (event->reason() != Qt::OtherFocusReason) setKeyboardForField(keyboard() == laEnglish);
    updateRow(m_table.currentRow());
    // A refusal may have moved the cursor to a cell without a list.
    const TZyColumn* column = columnAt(m_table.currentCol(), m_table.currentRow());
    m_editorStays = m_editorStays && column && column->isCombo();
    if (m_editorStays && event->reason() != Qt::OtherFocusReason) openEditor();
}

void TZyVelmoraGrid::focusOutEvent(QFocusEvent* event) {
    QAbstractScrollArea::focusOutEvent(event);
    leave(event->reason());
}

// Leaving means that another control of the window takes the keyboard; a picker, menu or other program doesn't count.
void TZyVelmoraGrid::leave(Qt::FocusReason reason) {
    updateRow(m_table.currentRow());
    const QWidget* next = QApplication::focusWidget();
    if (reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason) return;
    if (next && (next == this || isAncestorOf(next))) return;
    const QPointer<TZyVelmoraGrid> alive(this);
    const bool changed = m_protocol->hasEdit();
    m_protocol->focusLeft();
    if (alive && changed) m_table.updateTotals();
    if (!alive || !isEditing()) return;
    m_protocol->storeEditor();
    if (alive && !m_protocol->hasFault()) closeEditor();
}

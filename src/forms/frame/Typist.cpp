#include "forms/frame/Typist.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/ProposedRow.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/TypedKeys.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QTimer>

namespace {

bool stepsBack(const QKeyEvent& key) {
    return key.key() == Qt::Key_Backtab || (key.key() == Qt::Key_Tab && key.modifiers().testFlag(Qt::ShiftModifier));
}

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
        case Qt::Key_F2:
            return true;
        default:
            return stepsBack(key);
    }
}

bool takesRows(const GridTable& rows) {
    return !rows.Readonly && rows.AdvOptions.testFlag(CanExtend);
}

}  // namespace

QString nameOfRow(const GridTable& rows, int row) {
    QStringList cells;
    for (const int index : rows.screenColumns())
        if (const QString text = index > 0 ? rows.cell(index, row).trimmed() : QString(); !text.isEmpty())
            cells << text;
    return cells.mid(0, 2).join(u' ');
}

Typist::Typist(TZyStringGrid& grid, std::function<void()> addRow) : m_grid(grid), m_addRow(std::move(addRow)) {}

Typist::Running::Running(Typist& typist, Kind kind)
    : m_typist(typist), m_isCommand(typist.m_running++ == 0 && kind == Command) {
    if (m_isCommand) m_typist.commandStarts();
}

Typist::Running::~Running() {
    --m_typist.m_running;
    if (m_isCommand) m_typist.commandEnded();
}

Typist::Place Typist::here() const {
    const GridTable& rows = m_grid.table();
    const int row = rows.currentRow(), count = rows.rowCount();
    const int filled = holdsOnlyProposals(rows, count - 1) ? count - 1 : count;
    return {row, rows.rowId(row), rows.rowId(row - 1), count, filled, !holdsOnlyProposals(rows, row)};
}

void Typist::compare() {
    const Place now = here();
    if (now.id != m_before.id || now.isFilled != m_before.isFilled) m_isPlacedByProgram = true, m_isScanned = false;
    const bool hasList = now.filled > m_before.filled + 1;  // fetched or pasted: it is corrected row by row
    if (hasList && paper == Paper::New) paper = Paper::Listed;
}

void Typist::fetched(qint64 id) {
    paper = id != 0 && id == m_savedId ? Paper::Saved : Paper::Fetched;
    corrects = hadChanges = false;
}

void Typist::begins() {
    paper = Paper::New;
    m_savedId = m_before.filled = 0;
}

// Called when the user has typed a row of his own or another quantity, and so doesn't correct the codes of a fetched
// list: the next code that he types begins a new row.
void Typist::typesOn() {
    if (paper == Paper::Listed) paper = Paper::New;
}

bool Typist::isInNamingCell() const {
    const TZyColumn* column = m_grid.table().ColumnByCol(m_grid.table().currentCol());
    return column && column == namingColumn(m_grid.table());
}

void Typist::commandStarts() {
    m_before = here();
    m_followsDeletion = std::exchange(m_deletes, false);
    m_saves = m_readsAnew = m_hasSpareEnter = false;
}

void Typist::noteCell() {
    m_cell = {m_grid.table().currentRow(), m_grid.table().currentCol()};
    m_isMoving = false;
}

void Typist::commandEnded() {
    const Place now = here();
    const bool wasLast = now.count == m_before.count - 1 && now.id == m_before.above && now.row == now.count - 1;
    if (m_readsAnew || (wasLast && now.isFilled)) waitInNewRow();
    compare();
    if (std::exchange(m_isMovedByMessage, false)) m_isPlacedByProgram = false, m_isOwnRow = true;
    noteCell();
}

void Typist::waitInNewRow() {
    GridTable& rows = m_grid.table();
    if (!takesRows(rows)) return;
    const Running adding(*this, Running::Cell);
    try {
        rows.placeCursor(1, rows.rowCount() - 1);
        goToNewRow();
    } catch (const std::exception& error) {
        showError(error);
    }
}

void Typist::messageMovesCursor(int row) {
    m_isMovedByMessage = row != m_grid.table().currentRow();
}

void Typist::opened() {
    m_isPlacedByProgram = here().isFilled;
    m_isScanned = false;
    noteCell();
}

void Typist::scanned() {
    m_isPlacedByProgram = m_isScanned = !isInNamingCell();  // an unknown barcode is to be replaced
    m_isOwnRow = true;
    typesOn();
    typedKeys().text.clear();  // a quantity is still to come
    noteCell();
}

void Typist::countedOneMore(int row, const Amount& before) {
    if (const int id = m_grid.table().rowId(row); m_counted.first != id) m_counted = {id, before};
}

Amount Typist::takeCountedBefore(int row) {
    const auto [id, before] = std::exchange(m_counted, {});
    return id == m_grid.table().rowId(row) ? before : Amount();
}

void Typist::saved(qint64 id) {
    paper = Paper::Saved;
    m_savedId = std::max(m_savedId, id);
    m_isPlacedByProgram = true;
    corrects = hadChanges = false;
    m_enters = 0;
}

void Typist::keepsChanges() {
    m_keepsChanges = true;
    typedKeys().text.clear();
}

void Typist::hear(const QKeyEvent& key) {
    if (std::exchange(m_pastes, false)) compare();  // typed while a long list was being pasted
    const bool wasMoved = m_cell != std::pair(m_grid.table().currentRow(), m_grid.table().currentCol());
    if (wasMoved && !m_isMoving) userMovedCursor();  // no key or command has moved the cursor, so the mouse did
    if (std::exchange(m_isOwnRow, false)) m_ownRow = here().id;
    // A user who has moved the cursor to the scanned row himself corrects its quantity.
    const bool isCorrection = typedKeys().text.isEmpty() && !(m_isPlacedByProgram && m_isScanned);
    if (isCorrection && m_counted.first == here().id) m_counted = {};
    m_isMoving = true;
    QTimer::singleShot(0, &m_grid, [this] {
        if (std::exchange(m_pastes, false)) {
            compare();
            if (isInNamingCell() && isBlock(QApplication::clipboard()->text()))
                m_isPlacedByProgram = true;  // a pasted block replaces further rows
        }
        noteCell();
    });
    if (typesText(key) && typedKeys().text.isEmpty()) m_hasForgottenSave = std::exchange(m_keepsChanges, false);
    const bool isInRows = m_grid.hasKeyboard();
    if (key.key() == Qt::Key_Escape && isInRows && m_grid.isEditing()) keepsChanges();  // Esc only undoes the cell
    // Enter has led the cursor into the empty row at the end, so the typed text belongs to this paper. A command, such
    // as a printout of the saved paper, says nothing about that.
    const bool isInNewRow = isInRows && !m_grid.isEditing() && !here().isFilled,
               types = !isNoTyping(key) || key.matches(QKeySequence::Paste),
               goesOn = types && isInNewRow && m_isPlacedByProgram;
    if (goesOn || goesElsewhere(key)) userMovedCursor();
    if (!isInRows || typesText(key)) m_isOwnRow = true;
    if (isInRows && typesText(key)) {
        if (here().isFilled && isInNamingCell())
            m_renamedRow = here().id;
        else if (here().id != m_renamedRow)
            typesOn();
    }
    m_pastes = isInRows && key.matches(QKeySequence::Paste);
    if (m_pastes) m_before = here();
    if (typedKeys().text.isEmpty() || key.key() == Qt::Key_F2)
        m_enters = isPlainEnter(key) ? m_enters + 1 : typesText(key) ? m_enters : 0;
}

bool Typist::typesOverRow(const QKeyEvent& key) const {
    GridTable& rows = m_grid.table();
    if (!typesText(key) || !m_grid.hasKeyboard() || m_grid.isEditing()) return false;
    const bool isOpen = takesRows(rows) && rows.rowState(rows.currentRow()).CanEdit;
    return isOpen && isInNamingCell() && here().isFilled;
}

bool Typist::beginsRow(const QKeyEvent& key) const {
    // Stored papers, sheets and lists are corrected row by row, with Enter.
    const bool isLedOn = paper == Paper::New && here().id != m_ownRow;
    return (m_isPlacedByProgram || isLedOn) && typesOverRow(key);
}

void Typist::tellReplaced(const QKeyEvent& key) {
    static constexpr Phrase replaced{u"جایگزین «%1» می‌شود", u"This takes the place of \"%1\"",
                                     u"يحل محل «%1»"};
    GridTable& rows = m_grid.table();
    const bool isLedOn = !isSaved() && here().above == m_ownRow;
    if (isLedOn && typesOverRow(key) && rows.ColumnByCol(rows.currentCol())->FieldName.endsWith(u"Code"))
        ShowAlert(replaced.text().arg(nameOfRow(rows, rows.currentRow())));
}

bool Typist::goToNewRow() {
    GridTable& rows = m_grid.table();
    const int col = rows.currentCol();
    if (!m_grid.finishEdit()) return false;
    rows.placeCursor(col, rows.rowCount() - 1);
    if (!holdsOnlyProposals(rows, rows.currentRow())) m_addRow();
    rows.placeCursor(col, rows.rowCount() - 1);
    return holdsOnlyProposals(rows, rows.currentRow());
}

bool Typist::goPastLastRow(const QKeyEvent& key) {
    const GridTable& rows = m_grid.table();
    const bool goesDown = key.key() == Qt::Key_Down || key.key() == Qt::Key_PageDown;
    if (!goesDown || heldKeys(key) || !m_grid.hasKeyboard()) return false;
    const bool endsTyping = !typedKeys().text.isEmpty();  // also if the rows take no new row
    if (rows.currentRow() != rows.rowCount() - 1 || !(takesRows(rows) || endsTyping)) return false;
    if (m_grid.finishEdit() && !holdsOnlyProposals(rows, rows.currentRow())) m_addRow();
    return true;
}

void Typist::rowEndedEarly(int col, int row) {
    m_hasSpareEnter = true;
    m_earlyEnd = {m_grid.table().rowId(row), col};
}

bool Typist::stepsBackToEarlyEnd(const QKeyEvent& key) {
    GridTable& rows = m_grid.table();
    const auto [id, col] = m_earlyEnd;
    const int above = rows.currentRow() - 1;
    if (!stepsBack(key) || !m_grid.hasKeyboard() || rows.currentCol() != 1 || above < 1 || rows.rowId(above) != id)
        return false;
    if (m_grid.finishEdit()) rows.placeCursor(col, above);
    return true;
}

// True: an Enter must not pass the cell, which is required and empty. This holds for the naming column of a new row
// and, after a pick from a list, for every required cell. A cell that may stay empty is passed: a user who types a
// whole code seldom knows that there was a list.
bool Typist::awaitsValue(bool hasPicked) const {
    GridTable& rows = m_grid.table();
    const TZyColumn* column = rows.ColumnByCol(rows.currentCol());
    if (!column || column->IsNull || !column->Value().trimmed().isEmpty() || m_grid.isEditing()) return false;
    // The cell answers Enter by a list or script.
    const bool answersEnter = column->OnButtonClick || !column->OnExit.EventName.isEmpty();
    return hasPicked || (column == namingColumn(rows) && !answersEnter && !here().isFilled);
}

// Whether the cursor still waits in the new row of a sheet that was read anew by its save.
bool Typist::waitsBehindSave() const {
    return m_readsAnew && m_isPlacedByProgram && !here().isFilled;
}

bool Typist::isSpare(const QKeyEvent& key) {
    const bool hasSpareEnter = std::exchange(m_hasSpareEnter, false);
    const bool hasPicked = std::exchange(m_hasPicked, false);
    // The list is closing, and hands over its code next.
    if (hasPicked && m_running > 0 && isPlainEnter(key)) return true;
    if (!isPlainEnter(key) || !m_grid.hasKeyboard()) return false;
    return hasSpareEnter || awaitsValue(hasPicked) || waitsBehindSave();
}

bool Typist::goToRowToDelete() {
    GridTable& rows = m_grid.table();
    const int row = rowMeant(rows);
    const bool isUnsought = row != rows.currentRow() || (m_isPlacedByProgram && !isUntouched(rows, row));
    if (isUnsought && !m_followsDeletion && !confirmDeletion(rows, row)) return false;
    rows.placeCursor(rows.currentCol(), row);
    return m_deletes = true;
}

const TZyColumn* namingColumn(const GridTable& rows) {
    bool isNamed = false;
    for (const int index : rows.screenColumns()) {
        if (index == 0) continue;
        const TZyColumn& first = rows.column(index);
        if (!first.ReadOnly) return isNamed && first.IsNull ? nullptr : &first;
        isNamed = isNamed || !first.IsNull;
    }
    return nullptr;
}

int rowMeant(const GridTable& rows) {
    const int row = rows.currentRow();
    return row > 1 && row == rows.rowCount() - 1 && holdsOnlyProposals(rows, row) ? row - 1 : row;
}

bool confirmDeletion(const GridTable& rows, int row) {
    static constexpr Phrase question{u"سطر «%1» حذف شود؟", u"Delete the row \"%1\"?", u"هل يحذف السطر «%1»؟"};
    const QString name = nameOfRow(rows, row);
    return name.isEmpty() || confirm(question.text().arg(name));
}

/*
 * Keeps the rows, cells and cursor of a table and tells the attached face what changed. Transposed
 * grids and column lists hold one value in each column; the other kinds hold a list of texts per
 * row in the store, where a row may also just point to a record of a shared source. Methods that
 * add, remove or move rows close the open editor first, because its script can change the rows or
 * destroy the table, and look up their row again by its id. After that they change the store, note
 * for the footers what has moved or changed, and notify the face. Cell writes by field or display
 * name pass through setCell, which tidies the text, to setShown, which stores it.
 */
#include "toolkit/table/GridTable.h"

#include "toolkit/look/Theme.h"
#include "toolkit/table/GridStore.h"
#include "toolkit/table/PickItems.h"
#include "toolkit/table/TickText.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

GridTable::GridTable(TableKind kind)
    : m_kind(kind), m_store(std::make_unique<Store>()), m_life(std::make_shared<const int>(0)) {
    std::fill(std::begin(StateColor), std::end(StateColor), 0xFFFFFF);
    if (kind == TableKind::RecordGrid) {
        AdvOptions = CanUpRow | CanDownRow | DualColor;
        // The title row and one data row. No column exists yet, so their lists of texts are empty.
        setRowCount(2);
        placeCursor(1, 1);
    }
}

GridTable::~GridTable() {
    // Lets the weak pointers taken from life() expire, which is how a closeEditor still on the
    // stack learns that its table is gone.
    m_life.reset();
}

// Rows

int GridTable::rowCount() const {
    return m_kind == TableKind::Transposed ? VisibleColumn() : int(m_store->rows.size());
}

void GridTable::setRowCount(int count) {
    count = std::max(count, 0);
    if (ownValues() || count == rowCount()) return;
    if (!closeEditor(true)) return;
    // Taken only after the editor is closed, since its script may have added or deleted rows.
    const size_t before = m_store->rows.size();
    size_t(count) < before ? m_store->dropRowsFrom(size_t(count)) : m_store->rows.resize(size_t(count));
    // Runs only when the table grew; after shrinking, before is already past the end.
    for (size_t row = before; row < m_store->rows.size(); ++row) startRow(int(row));
    placeCursor(1, m_row);
    notifyRows();
}

// Gives the place a new id, so whoever remembered the old one no longer finds it here. The list
// gets a text for each column, which lets cells be indexed without a check. Colour and flags are
// left as they are.
void GridTable::startRow(int row) {
    TableRow& fresh = m_store->rows[size_t(row)];
    fresh.id = ++m_store->lastId;
    fresh.record = TableRow::read;
    fresh.cells = QStringList(columnCount());
}

int GridTable::rowId(int row) const {
    return m_store->hasRow(row) ? m_store->rows[size_t(row)].id : 0;
}

// 0 can stand for "gone" because row 0 holds the titles. The search runs through all rows, so
// callers first check whether the id is still at its old place.
int GridTable::rowOfId(int id) const {
    const auto found = std::ranges::find(m_store->rows, id, &TableRow::id);
    return found == m_store->rows.end() ? 0 : int(found - m_store->rows.begin());
}

void GridTable::insertRow(int row, RowState state) {
    m_store->rows.insert(m_store->rows.begin() + row, TableRow());
    startRow(row);
    m_store->rows[size_t(row)].state = state;
    // A row added at the end shifts no other, so the footers' shares stay valid; one put in
    // between renumbers those behind it.
    if (row < rowCount() - 1) m_store->rowsMoved();
}

// The new row takes colour and flags of the row above it.
void GridTable::AppRow(int row) {
    if (ownValues() || row < 1 || row > rowCount()) return;
    // An existing row is followed by its id while the editor closes. For row == rowCount(), an
    // append, there is no id to follow, so the end is determined afresh. Either way 0 means that
    // nothing of the table may be touched any more, or that the row has gone.
    if (row < rowCount())
        row = closeEditorKeeping(row, true);
    else
        row = closeEditor(true) ? rowCount() : 0;
    if (row < 1) return;
    RowState state = m_store->rows[size_t(row - 1)].state;
    state.Hidden = false;
    insertRow(row, state);
    // Also sets CanEdit from Readonly, so that flag is not inherited from the row above.
    clearRow(row, true);
    placeCursor(1, row);
    notifyRows();
}

void GridTable::AppendRow() {
    if (ownValues() || !closeEditor(true)) return;
    m_store->rows.emplace_back();
    const int row = rowCount() - 1;
    startRow(row);
    clearRow(row, true);
    placeCursor(1, row);
    notifyRows();
}

void GridTable::DelRow(int row) {
    removeRow(row, true);
}
void GridTable::DelRow1(int row) {
    removeRow(row, false);
}

void GridTable::removeRow(int row, bool keepDefaults) {
    if (ownValues() || row < 1 || row >= rowCount()) return;
    // An in-memory table does not give up or empty its last data row here.
    if (rowCount() <= 2 && m_kind == TableKind::RamTable) return;
    // If the current row is to be deleted, the text in its editor is dropped; for another row it
    // is stored first.
    row = closeEditorKeeping(row, row != m_row);
    if (row < 1) return;
    // Counted again because the editor's script may have deleted rows. The last data row stays in
    // place but gets a new id and fresh contents.
    if (rowCount() <= 2) {
        startRow(1);
        clearRow(1, keepDefaults);
    } else {
        m_store->rows.erase(m_store->rows.begin() + row);
        m_store->rowsMoved();
        // The cursor keeps its number unless that is now past the end: deleting row 5 of 5 while
        // standing on it leads to row 4.
        placeCursor(1, m_row);
    }
    notifyRows();
}

void GridTable::MoveRow(int from, int to) {
    if (ownValues() || from < 1 || from >= rowCount() || to < 1 || to >= rowCount()) return;
    // Both rows are remembered by id, since storing the editor's text may shift either of them.
    // The id of the target must be read before the editor closes.
    const int toId = rowId(to);
    from = closeEditorKeeping(from, true);
    if (from < 1) return;
    if (rowId(to) != toId) to = rowOfId(toId);
    if (to < 1) return;
    // The two rows change places, the ones between them stay: moving 2 to 5 brings the old row 5
    // to 2. The ids travel with the values.
    m_store->rows[size_t(from)].swapValues(m_store->rows[size_t(to)]);
    // Reporting two changed rows instead of calling rowsMoved() keeps the footer shares of all the
    // others.
    m_store->rowChanged(from);
    m_store->rowChanged(to);
    placeCursor(m_col, to);
    notifyRows();
}

void GridTable::copyRows(const GridTable& source, bool colors) {
    if (ownValues() || source.ownValues()) return;
    closeEditor(false);
    // Unread records are addressed by column index in the shared source. With a different number
    // of columns they are turned into texts first, so that the lists can be resized below.
    if (source.columnCount() != columnCount()) source.m_store->readSource();
    m_store->source = source.m_store->source;
    m_store->sourceColumns = columnCount();
    m_store->rows.resize(source.m_store->rows.size());
    if (rowCount() > 0) m_store->rows[0].cells.resize(columnCount());  // a table without rows had no title row
    for (int row = 1; row < rowCount(); ++row) {
        TableRow& copy = m_store->rows[size_t(row)];
        const TableRow& original = source.m_store->rows[size_t(row)];
        source.m_store->readAhead(size_t(row), 0);
        copy.id = ++m_store->lastId;
        copy.record = original.record;
        // Qt shares the list until one side writes to it, so copying a row does not copy its
        // texts.
        copy.cells = original.cells;
        if (copy.record == TableRow::read && copy.cells.size() != columnCount()) copy.cells.resize(columnCount());
        // Only the colour can be taken over; the other flags remain those of this table's place.
        if (colors) copy.state.Color = original.state.Color;
    }
    m_store->rowsMoved();
    placeCursor(m_col, m_row);
    notifyRows();
}

// Neither checks the row nor notifies the face; callers do both, so clearing a whole table leads
// to one notification. Column 0 is skipped, as the state is not kept among the texts.
void GridTable::clearRow(int row, bool toDefaults) {
    QStringList& cells = m_store->cells(size_t(row));
    for (int index = 1; index < columnCount(); ++index)
        cells[index] = toDefaults ? column(index).Default.trimmed() : QString();
    m_store->rows[size_t(row)].state.CanEdit = !Readonly;
    m_store->rowChanged(row);
}

void GridTable::clearTable(bool toDefaults) {
    closeEditor(false);
    if (ownValues()) {
        for (int index = firstColumn(); index < columnCount(); ++index)
            column(index).m_ownValue = toDefaults ? column(index).Default : QString();
    } else {
        for (int row = 1; row < rowCount(); ++row) {
            // Must come before clearRow: it cuts the row's tie to its record, which would
            // otherwise be read in full only to be overwritten.
            startRow(row);
            clearRow(row, toDefaults);
        }
    }
    Modify = false;
    notifyRows();
}

void GridTable::Clear(int row) {
    if (row < 1 || !m_store->hasRow(row)) return;
    clearRow(row, true);
    notifyRows();
}

void GridTable::Clear1(int row) {
    row == 1 ? ClearAll(row) : Clear(row);
}

void GridTable::SetDefualt(int row) {
    if (row < 1) return;
    // Goes by screen columns, leaving hidden ones alone, and writes through setShown, so the face
    // hears of single cells and OnValueWritten may run.
    for (int col = 1; col < VisibleColumn(); ++col) setShown(RealToColumn(col), row, ColumnByCol(col)->Default);
}

void GridTable::ClearAll(int row) {
    if (row < 1 || !m_store->hasRow(row)) return;
    clearRow(row, false);
    notifyRows();
}

void GridTable::Clear() {
    // Fields of a column list are emptied, the other kinds return to their defaults.
    clearTable(m_kind != TableKind::ColumnList);
}
void GridTable::ClearAll() {
    clearTable(false);
}

// Cell values stay as they are; only the defaults, the rows' CanEdit and the Modify mark are
// reset.
void GridTable::ClearDefault() {
    for (int index = 1; index < columnCount(); ++index) column(index).Default.clear();
    for (int row = 1; row < int(m_store->rows.size()); ++row) m_store->rows[size_t(row)].state.CanEdit = !Readonly;
    Modify = false;
    notifyRows();
}

void GridTable::refresh() {
    notifyRows();
}

// The current cell

bool GridTable::select(int col, int row) {
    // Called through a copy, so the function stays alive even if the call replaces the selector or
    // destroys the table.
    if (const auto selector = m_selector) return selector(col, row);
    placeCursor(col, row);
    return true;
}

// Clamps instead of refusing: with 3 rows and 4 screen columns, (9, 0) becomes column 3, row 1.
// Row 0 remains current only when there is no data row or the first one is hidden.
void GridTable::placeCursor(int col, int row) {
    m_row = std::clamp(row, 0, std::max(0, rowCount() - 1));
    if (m_row == 0 && rowCount() > 1 && !rowState(1).Hidden) m_row = 1;
    m_col = std::clamp(col, 1, std::max(1, VisibleColumn() - 1));
    if (m_face) m_face->cursorMoved();
}

// Goes through select, so an installed selector can still refuse the move.
void GridTable::RowMove(int row) {
    select(m_col, std::clamp(row, 1, std::max(1, rowCount() - 1)));
}
void GridTable::ColMove(int col) {
    select(std::clamp(col, 1, std::max(1, VisibleColumn() - 1)), m_row);
}

// Cells

QString GridTable::cell(int column, int row) const {
    // Also catches the -1 that fieldIndex and nameIndex return for an unknown name, which makes
    // reading by such a name yield "".
    if (column < 0 || column >= columnCount()) return QString();
    if (ownValues()) return m_columns[size_t(column)]->m_ownValue;
    if (!m_store->hasRow(row)) return QString();
    m_store->readAhead(size_t(row), column);
    const TableRow& stored = m_store->rows[size_t(row)];
    // An unread row is answered from the source and stays unread; only writing gives it texts of
    // its own.
    if (column > 0)
        return stored.record == TableRow::read ? stored.cells[column] : m_store->source->text(stored.record, column);
    return m_kind == TableKind::RecordGrid ? stored.state.text() : QString();
}

void GridTable::setCell(int column, int row, const QString& value) {
    // Columns with their own value keep the text as given, blanks included.
    if (ownValues()) return setShown(column, row, value);
    QString text = value.trimmed();
    if (column > 0 && column < columnCount()) {
        const TZyColumn& field = this->column(column);
        codeForName(field, text);
        if (m_kind == TableKind::RecordGrid && field.ColumnType == EtBoolean) text = tickText(text);
    }
    setShown(column, row, text);
}

// A combo of numbers that is given the name of an item keeps that item's code.
void GridTable::codeForName(const TZyColumn& column, QString& value) const {
    if (m_kind == TableKind::RecordGrid && column.ColumnType == EtNumber && column.isCombo())
        value = codeOfItem(column.PickList, column.IndexList, value);
}

void GridTable::setShown(int column, int row, const QString& value) {
    if (column < 0 || column >= columnCount()) return;
    if (ownValues()) {
        m_columns[size_t(column)]->m_ownValue = value;
    } else {
        if (!m_store->hasRow(row)) return;
        if (column == 0) {
            if (m_kind == TableKind::RecordGrid) setRowState(row, RowState::fromText(value));
            return;
        }
        m_store->readAhead(size_t(row), column);
        m_store->readAhead(size_t(row), 0);
        // cells() first loads a row that still points to a record, so its other columns keep their
        // values when this one is written.
        m_store->cells(size_t(row))[column] = value;
        m_store->rowChanged(row);
    }
    if (m_face) m_face->cellChanged(column, row);
    const TZyColumn& written = *m_columns[size_t(column)];
    // In a table with rows the event runs only for the current row and for columns that belong to
    // the rows; filling other rows does not trigger it.
    if (written.OnValueWritten && (ownValues() || (row == m_row && written.RowTops() == 0))) written.OnValueWritten();
}

QString GridTable::GetByField(QStringView fieldName, int row) const {
    return cell(fieldIndex(fieldName), row);
}

void GridTable::SetByField(QStringView fieldName, int row, const QString& value) {
    setCell(fieldIndex(fieldName), row, value);
}

QString GridTable::GetByName(QStringView displayName, int row) const {
    return cell(m_kind == TableKind::RamTable ? fieldIndex(displayName) : nameIndex(displayName), row);
}

void GridTable::SetByName(QStringView displayName, int row, const QString& value) {
    setCell(m_kind == TableKind::RamTable ? fieldIndex(displayName) : nameIndex(displayName), row, value);
}

// With length 12, "north gate office" breaks at the blank at 10 into "north gate" and "office". A
// blank exactly at length still counts, as the first line then has length characters. Without a
// blank the text is cut at length. There is only one break, so the second line may be longer.
static QString brokenAfter(const QString& whole, int length) {
    const QString text = whole.trimmed();
    if (length < 1 || text.size() <= length) return text;
    const qsizetype blank = text.lastIndexOf(u' ', length);
    const qsizetype cut = blank > 0 ? blank : length;
    return text.left(cut).trimmed() + u'\r' + text.mid(cut).trimmed();
}

void GridTable::BreakStr(const QString& text, int screenColumn, int row) {
    if (const int index = RealToColumn(screenColumn); index > 0) setShown(index, row, brokenAfter(text, DefaultBreak));
}

void GridTable::BreakStr(const QString& text, QStringView fieldName, int row) {
    SetByField(fieldName, row, brokenAfter(text, DefaultBreak));
}

// Wrapped for showing only: a line break in the stored text would reach the database.
QString GridTable::twoLines(int column, const QString& text) const {
    static const QStringList rowNumbers = {QStringLiteral("ردیف"), QStringLiteral("رديف"), QStringLiteral("رد")};
    if (!AdvOptions.testFlag(ShowTwoLine) || !measureText || column < 1 || column >= columnCount()) return text;
    const TZyColumn& here = this->column(column);
    const QString title = here.Title.trimmed();
    if (here.ColumnType != EtText || !here.Visible() || rowNumbers.contains(title) || sameName(title, u"row"))
        return text;

    // The margin is taken off on both sides of the cell.
    const int room = here.Width - 2 * Measure::cellMargin;
    QString result = text;
    int lineWidth = 0;
    // A piece reaches up to and including a blank, full stop or Arabic comma; the end of the text
    // closes the last one. With room 50 and pieces 30, 25 and 10 wide, the break falls before the
    // second, and the third fits beside it.
    for (qsizetype from = 0, at = 0, breaks = 0; at <= text.size(); ++at) {
        const bool wordEnds = at == text.size() || text[at] == u' ' || text[at] == u'.' || text[at] == QChar(0x060C);
        if (!wordEnds) continue;
        const int width = measureText(here, QStringView(text).mid(from, at - from + 1));
        // lineWidth > 0 keeps a piece that is wider than the cell from getting an empty line
        // before it.
        if (lineWidth > 0 && lineWidth + width > room) {
            // from counts in the unbroken text, while result has already grown by one character
            // per break, hence the added breaks.
            result.insert(from + breaks++, u'\r');
            lineWidth = 0;
        }
        lineWidth += width;
        from = at + 1;
    }
    return result;
}

RowState GridTable::rowState(int row) const {
    return m_store->hasRow(row) ? m_store->rows[size_t(row)].state : RowState();
}

void GridTable::setRowState(int row, const RowState& state) {
    if (!m_store->hasRow(row)) return;
    // Footers leave out hidden rows.
    if (m_store->rows[size_t(row)].state.Hidden != state.Hidden) m_store->rowChanged(row);
    m_store->rows[size_t(row)].state = state;
    if (m_face) m_face->cellChanged(0, row);
}

// Like the two setters below, it changes a copy of the state and hands it to setRowState, which
// informs the face and, for Hidden, the footers.
void GridTable::setRowColor(int row, TColor color) {
    if (color == 0) return;
    RowState state = rowState(row);
    state.Color = color;
    setRowState(row, state);
}

void GridTable::setRowCanEdit(int row, bool on) {
    RowState state = rowState(row);
    state.CanEdit = on;
    setRowState(row, state);
}

void GridTable::setRowHidden(int row, bool on) {
    RowState state = rowState(row);
    state.Hidden = on;
    setRowState(row, state);
}

// Looks for the column by its display name; a table without one has no locked rows.
bool GridTable::isLocked(int row) const {
    const int lock = nameIndex(u"Lock");
    return lock >= 0 && cell(lock, row).trimmed() == u"-";
}

// Storing runs the cell's exit script, which may delete rows, load another document or close the form.
bool GridTable::closeEditor(bool store) {
    if (!m_face) return true;
    // Taken before the call, because afterwards the members may no longer exist. When this returns
    // false, the caller has to return without touching the table.
    const std::weak_ptr<const void> life = m_life;
    m_face->closeEditor(store);
    return !life.expired();
}

// If row 4 is asked for and the script deletes row 2, the answer is 3; if it deletes row 4 itself,
// the answer is 0. The old place is tried first, which spares the search in the usual case.
int GridTable::closeEditorKeeping(int row, bool store) {
    const int id = rowId(row);
    if (!closeEditor(store)) return 0;
    return rowId(row) == id ? row : rowOfId(id);
}

void GridTable::notifyRows() {
    if (m_face) m_face->rowsChanged();
}

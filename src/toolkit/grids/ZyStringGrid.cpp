// What the record grid adds to the common grid: which column stands where, row colours, marked blocks, title clicks.
#include "toolkit/grids/ZyStringGrid.h"

#include "session/Texts.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/PastedList.h"
#include "toolkit/table/TypedKeys.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QScopedValueRollback>

#include <numeric>

namespace {

// The mean of each channel, rounded down: 200 and 255 give 227. Alpha isn't mixed; the result is
// opaque.
QColor halfway(const QColor& one, const QColor& other) {
    return {(one.red() + other.red()) / 2, (one.green() + other.green()) / 2, (one.blue() + other.blue()) / 2};
}

}  // namespace

TZyStringGrid::TZyStringGrid(QWidget* parent)
    : TZyVelmoraGrid(std::make_unique<GridTable>(TableKind::RecordGrid), nullptr, parent) {
    start();
}

TZyStringGrid::TZyStringGrid(GridTable& table, QWidget* parent) : TZyVelmoraGrid(nullptr, &table, parent) {
    start();
}

TZyColumn* TZyStringGrid::columnAt(int col, int) const {
    return table().ColumnByCol(col);
}

QString TZyStringGrid::textAt(int col, int row) const {
    return table().cell(table().RealToColumn(col), row);
}

// The footer's height is part of the view that arrange sets, so a repaint alone wouldn't do.
void TZyStringGrid::setFooterShown(bool shown) {
    m_footer = shown;
    arrangeLater();
}

// Height 0 takes a hidden row off the screen. With ShowTwoLine, one visible text column whose
// twoLines result holds a carriage return is enough to double the row, so the search ends at the
// first one found.
int TZyStringGrid::rowHeightOf(int row) const {
    if (table().rowState(row).Hidden) return 0;
    if (!table().AdvOptions.testFlag(ShowTwoLine)) return defaultRowHeight();
    for (const int index : table().screenColumns()) {
        if (index == 0 || table().column(index).ColumnType != EtText) continue;
        if (table().twoLines(index, table().cell(index, row)).contains(QLatin1Char('\r')))
            return 2 * defaultRowHeight();
    }
    return defaultRowHeight();
}

// Compares the columns' own Width, not what they have on screen. Of equally wide ones the first
// wins, and a text column of width 0 is never chosen.
int TZyStringGrid::widestText() const {
    int best = -1, width = 0;
    for (int col = 1; col < table().VisibleColumn(); ++col) {
        const TZyColumn& column = table().column(table().RealToColumn(col));
        if (column.ColumnType != EtText || column.Width <= width) continue;
        best = col;
        width = column.Width;
    }
    return best;
}

int TZyStringGrid::longestText(int col) const {
    QFont font = columnFont(table().column(table().RealToColumn(col)));
    font.setBold(true);  // results are bold
    int longest = 0;
    for (const int row : table().dataRows())
        longest = std::max(longest, QFontMetrics(font).horizontalAdvance(textAt(col, row)));
    return longest + 4 * Measure::cellMargin;
}

// Texts make room for the figures beside them, always the widest: a text is still read when its end is missing. A title
// or a code, in the middle of its column, isn't; and a text that somebody has just widened stays. Where a list would
// scroll all the same, no text is cut; of a row that is typed, narrow texts still leave more in sight.
void TZyStringGrid::narrowTexts(std::vector<int>& widths, int missing) const {
    constexpr int stillRead = 100;
    std::vector<int> texts, spare(widths.size());
    for (int col = 1; col < int(widths.size()) && missing > 0; ++col) {
        const TZyColumn& column = table().column(table().RealToColumn(col));
        if (column.ColumnType != EtText || column.Alignment == taCenter || col == m_widened) continue;
        const QFontMetrics title(fontOf(column.TitleFont, FontUse::ColumnTitle));
        // What a column can give is its width above this least one: 100 pixels, or its title with
        // margins if that is wider. A column of 180 with a short title can give 80.
        const int least = std::max(stillRead, title.horizontalAdvance(column.Title) + 1 + 2 * Measure::cellMargin);
        spare[size_t(col)] = widths[size_t(col)] - least;
        if (spare[size_t(col)] > 0) texts.push_back(col);
    }
    std::ranges::sort(texts, std::greater(), [&](int col) { return spare[size_t(col)]; });
    const auto add = [&](int sum, int col) { return sum + spare[size_t(col)]; };
    // If all texts together can't give enough, the widths stay untouched, except in a grid that is
    // typed, which goes on and takes what there is.
    if (!isTyped() && std::accumulate(texts.begin(), texts.end(), 0, add) < missing) return;
    // With 80 and 50 to give and 100 missing, the first round takes 30 from the first column,
    // which levels both at 50 and leaves 70 missing; the second takes 35 from each. The share is
    // rounded up, so missing may end slightly below zero, which also ends the loop.
    for (size_t count = 1; count <= texts.size() && missing > 0;
         ++count) {  // narrows the widest columns to the width of the next one
        const int next = count < texts.size() ? spare[size_t(texts[count])] : 0;
        const int each = std::min(spare[size_t(texts[0])] - next, (missing + int(count) - 1) / int(count));
        for (size_t at = 0; at < count; ++at) {
            widths[size_t(texts[at])] -= each;
            spare[size_t(texts[at])] -= each;
        }
        missing -= each * int(count);
    }
}

// Measured in bold, with margins. Zero, for a column without a total, has no effect on the maximum
// that spread takes.
int TZyStringGrid::totalWidth(int col) const {
    const TZyColumn& column = table().column(table().RealToColumn(col));
    if (!isAmount(column) || column.FooterResult.isEmpty()) return 0;
    QFont font = columnFont(column);
    font.setBold(true);
    return QFontMetrics(font).horizontalAdvance(totalText(col)) + 2 * Measure::cellMargin;
}

static bool hasTypedColumn(const GridTable& table) {
    const auto takesText = [&](int index) { return index > 0 && !table.column(index).ReadOnly; };
    return std::ranges::any_of(table.screenColumns(), takesText);
}

// Decides how widths are treated: a typed grid isn't spread, its widest text takes the free room,
// and a drag goes straight into the column's Width.
bool TZyStringGrid::isTyped() const {
    return table().AdvOptions.testFlag(EnterNext) && hasTypedColumn(table());
}

// Unlike isTyped this doesn't ask for EnterNext, but the table as a whole must not be read-only.
bool TZyStringGrid::takesLists() const {
    return !table().Readonly && hasTypedColumn(table());
}

static int sumOf(const std::vector<int>& widths) {
    return std::accumulate(widths.begin(), widths.end(), 0);
}

// The totals take what they need, unless only that would make the list wider than its window. A wide screen would still
// leave names far from their figures: so the widest text gets what is read at a glance, and all columns share the rest.
void TZyStringGrid::spread(std::vector<int>& widths, int room) const {
    constexpr int widestRead = 440;
    // The caller passes as room the window's width less this same sum, so whole is the window's
    // width again. Room may be negative; then whole is smaller than the sum.
    const int columns = int(widths.size()), whole = sumOf(widths) + room;
    std::vector<int> readable = widths;
    for (int col = 1; col < columns; ++col) readable[size_t(col)] = std::max(widths[size_t(col)], totalWidth(col));
    if (!table().AdvOptions.testFlag(ShowTwoLine)) {  // lines break by the width
        narrowTexts(readable, sumOf(readable) - whole);
        narrowTexts(widths, sumOf(widths) - whole);
    }
    // The widths with full totals are taken if they fit, or if the plain ones don't fit either:
    // then the list scrolls anyway. In between, the plain widths stay.
    if (sumOf(readable) <= whole || sumOf(widths) > whole) widths = std::move(readable);
    room = whole - sumOf(widths);
    if (room <= 0) return;
    // Only ever widens: the lower bound 0 keeps a column that is wider than wanted. The clamp
    // needs a room that isn't negative, which the return above ensures.
    const auto widen = [&](int col, int wanted) {
        const int more = std::clamp(wanted - widths[size_t(col)], 0, room);
        widths[size_t(col)] += more;
        room -= more;
    };
    if (const int text = widestText(); text > 0) widen(text, widestRead);
    // The share is worked out again for each column, so no pixel is lost to rounding: a room of 10
    // over three columns gives 3, 3 and 4.
    for (int col = 1; col < columns; ++col) widen(col, widths[size_t(col)] + room / (columns - col));
}

void TZyStringGrid::arrange(GridGeometry& geometry) {
    // All data rows are measured below, so those noted by cellChanged need no measuring of their
    // own.
    m_changedRows.clear();
    std::vector<int> widths;
    for (const int index : table().screenColumns()) widths.push_back(table().column(index).Width);
    if (!widths.empty() && widths[0] > 0) {  // row numbers are never cut
        const QFontMetrics digits(textFont(10, true));
        // Row 0 is the titles, so the highest number is one below the count: 1000 rows need room
        // for 999. A width of 0 is left alone above, or a hidden number column would come back.
        widths[0] = std::max(widths[0], digits.horizontalAdvance(QString::number(table().rowCount() - 1)) + 8);
    }
    // Dragged widths hold only for the window width they were made at. At another one the columns
    // are spread afresh.
    const bool isChosen = !m_chosen.empty() && m_chosenFor == viewport()->width();
    if (isChosen) widths = m_chosen;
    const int room = viewport()->width() - sumOf(widths);
    // Three ways to use the room: a statement fits its names to the longest one, a plain list is
    // spread, and otherwise the widest text takes what is left. After a drag it doesn't if it is
    // the dragged column itself, which would spring back under the mouse.
    if (const int col = widestText(); col > 0 && m_isResult)
        widths[size_t(col)] = longestText(col);
    else if (!isTyped() && !isChosen)
        spread(widths, room);
    else if (col > 0 && room > 0 && (isTyped() || col != m_widened))
        widths[size_t(col)] += room;
    if (!table().AdvOptions.testFlag(ShowTwoLine)) narrowTexts(widths, sumOf(widths) - viewport()->width());
    geometry.setColumns(std::move(widths));
    geometry.setRows(table().rowCount(), defaultRowHeight());
    for (const int row : table().dataRows()) {
        const int height = rowHeightOf(row);
        // setRows has given each row the default height, so only the others are set.
        if (height != defaultRowHeight()) geometry.setRowHeight(row, height);
    }
    geometry.setView(viewport()->size(), titlesHeight(), footerHeight(), layoutDirection() == Qt::RightToLeft);
}

// Texts are measured before anything asks where their row stands, once for all its cells: scripts fill thousands.
void TZyStringGrid::cellChanged(int column, int row) {
    // Only a visible text column can change the number of lines, so other cells cost no measuring.
    const bool breaksTexts = table().AdvOptions.testFlag(ShowTwoLine) && table().column(column).ColumnType == EtText &&
                             std::ranges::find(table().screenColumns(), column) != table().screenColumns().end();
    if (column == 0 || breaksTexts) {
        if (m_changedRows.empty()) later();
        // Comparing with the last entry is enough when a row is filled cell by cell. A row noted
        // twice is merely measured twice.
        if (m_changedRows.empty() || m_changedRows.back() != row) m_changedRows.push_back(row);
        if (column == 0) geometryNow();  // a hidden row is passed over from now on
    }
    TZyVelmoraGrid::cellChanged(column, row);
}

void TZyStringGrid::measureChanged(GridGeometry& geometry) {
    constexpr size_t few = 100;
    // Taking the list out leaves the member empty, which is what makes the next cellChanged call
    // later() again.
    const std::vector<int> rows = std::exchange(m_changedRows, {});
    // Beyond a hundred entries a full arrange takes over; it measures all data rows anyway.
    if (rows.size() > few) return arrangeLater();
    for (const int row : rows) {
        // The table may have become shorter since the row was noted, so its number is checked
        // before use.
        if (row < 1 || row >= geometry.rowCount() || rowHeightOf(row) == geometry.rowHeight(row)) continue;
        geometry.setRowHeight(row, rowHeightOf(row));
        viewport()->update();
        later();
    }
}

void TZyStringGrid::setRowLook(std::function<RowLook(int row)> lookOfRow) {
    m_rowLook = std::move(lookOfRow);
    viewport()->update();
}

void TZyStringGrid::showAsStatement(std::function<bool(int row)> isResult) {
    m_isResult = std::move(isResult);
    arrangeLater();
}

void TZyStringGrid::adjustText(int row, CellStyle& style) const {
    const RowLook look = m_rowLook ? m_rowLook(row) : RowLook::Data;
    if (look == RowLook::Subtotal || look == RowLook::Group) style.font.setBold(true);
    if (look == RowLook::BroughtForward) style.color = theme().text2;
    // Works on the colour the style already has: the danger colour goes back to the normal one
    // unless the row is a result.
    if (m_isResult && style.color == theme().danger && !m_isResult(row)) style.color = theme().text;
}

// The order is the precedence: the current row first, then brought forward and subtotal rows, then
// the row's own colour, and the alternating fill last. A row's own colour is therefore not seen
// while the cursor is on it.
QColor TZyStringGrid::rowFill(int row) const {
    const GridTable& rows = table();
    if (row == rows.currentRow()) {
        const QColor full = selectedRowColor(rows.HighColor);
        return hasKeyboard() ? full : halfway(full, theme().surface);  // where typing goes, nothing else draws the eye
    }
    const RowLook look = m_rowLook ? m_rowLook(row) : RowLook::Data;
    if (look == RowLook::BroughtForward || look == RowLook::Subtotal) return theme().alt;
    if (const QColor fill = fillColor(rows.rowState(row).Color); fill.isValid()) return fill;
    if (!rows.AdvOptions.testFlag(DualColor)) return theme().surface;
    return alternateRowColor(row % 2 ? rows.AColor : rows.BColor);
}

bool TZyStringGrid::fillsCells(int row) const {
    return row != table().currentRow() && !fillColor(table().rowState(row).Color).isValid();
}

// A table always has one row; an untouched one is none.
bool TZyStringGrid::hasRecords() const {
    // The count includes the titles: 3 means two records. With a single row, one visible cell with
    // text, the row number aside, makes it a record.
    if (!hasEmptyNote() || table().rowCount() > 2) return true;
    for (const int index : table().screenColumns())
        if (index > 0 && !table().cell(index, 1).isEmpty()) return true;
    return false;
}

// ---- blocks

QRect TZyStringGrid::block() const {
    // The current cell is the fixed corner and m_blockEnd the moving one; an x below zero means
    // nothing is marked. Ordering the corners allows marking in any direction: from column 3, row
    // 5 to column 1, row 7 the block is columns 1 to 3, rows 5 to 7.
    const QPoint current(table().currentCol(), table().currentRow());
    const QPoint end = m_blockEnd.x() < 0 ? current : m_blockEnd;
    return QRect(QPoint(std::min(current.x(), end.x()), std::min(current.y(), end.y())),
                 QPoint(std::max(current.x(), end.x()), std::max(current.y(), end.y())));
}

bool TZyStringGrid::inBlock(int col, int row) const {
    return m_blockEnd.x() >= 0 && block().contains(col, row);
}

void TZyStringGrid::setBlockEnd(int col, int row) {
    // Starting at 1 keeps row numbers and titles out of the block. The inner maximum keeps the
    // upper bound from falling below 1 in a table that has nothing but titles, where clamp would
    // be undefined.
    m_blockEnd = {std::clamp(col, 1, std::max(1, table().VisibleColumn() - 1)),
                  std::clamp(row, 1, std::max(1, table().rowCount() - 1))};
    viewport()->update();
}

void TZyStringGrid::blockDragged(int col, int row) {
    // Moving the mouse inside the current cell marks nothing. Once a block exists, going back to
    // that cell does count, or the block couldn't shrink to it again.
    if (m_blockEnd.x() >= 0 || QPoint(col, row) != QPoint(table().currentCol(), table().currentRow()))
        setBlockEnd(col, row);
}

void TZyStringGrid::cursorMoved() {
    // The block hangs on the current cell, so a mark that outlived the move would stretch to the
    // new place.
    unmark();
    TZyVelmoraGrid::cursorMoved();
}

void TZyStringGrid::unmark() {
    // Repaints only if something was marked, since this runs with each move of the cursor.
    if (std::exchange(m_blockEnd, QPoint(-1, -1)).x() >= 0) viewport()->update();
}

void TZyStringGrid::copyBlock() const {
    ::copyBlock(table(), block());
}

void TZyStringGrid::pasteBlock() {
    if (QApplication::clipboard()->mimeData()) enterList(copiedCells());
}

void TZyStringGrid::enterList(const CopiedCells& list) {
    static constexpr Phrase nothingTyped{
        u"در این پنجره چیزی نوشته نمی‌شود. کالای تازه در «کالا از فایل اکسل» و شخص تازه در «مشتری و فروشنده از فایل اکسل» وارد می‌شود",
        u"Nothing can be typed in this window. New goods come in by \"Goods from a sheet\", new people by \"Customers and "
        u"suppliers from a sheet\"",
        u"لا يُكتب شيء في هذه النافذة. تُدخل الأصناف الجديدة من «أصناف من جدول» والأشخاص الجدد من «عملاء وموردون من جدول»"};
    if (!takesLists()) return showMessage(nothingTyped);
    if (isEditing()) closeEditor();
    // Set while the list is entered; the former value comes back on leaving the function,
    // whichever way that happens.
    const QScopedValueRollback isPasted(typedKeys().isPasted, true);
    static constexpr Phrase notAllRows{
        u"همه ردیف‌ها چسبانده نشد: ردیف آخر هنوز ناقص است یا ردیف تازه نمی‌پذیرد",
        u"Not all rows were pasted: the last one lacks something, or no new ones are taken",
        u"لم تلصق كل الأسطر: السطر الأخير ناقص أو لا تضاف أسطر جديدة"};
    // The window is asked at the moment of pasting, so what it answers may change between two
    // pastes.
    const Pasted result = pasteList(table(), protocol(), list, m_pastedInto());
    if (result == Pasted::NotAllCells) showMessage(cellsLeft);
    if (result == Pasted::NotAllRows) showMessage(notAllRows);
}

// True means the key is used up, false leaves it to the caller. Copy and paste are tested before
// the open editor is considered.
bool TZyStringGrid::gridKey(QKeyEvent& event) {
    if (event.matches(QKeySequence::Copy)) return copyBlock(), true;
    if (event.matches(QKeySequence::Paste)) return pasteBlock(), true;
    // Qt numbers the arrow keys in sequence as Left, Up, Right, Down, so the range holds just
    // these four.
    const bool marks = heldKeys(event) == Qt::ShiftModifier,
               isArrow = event.key() >= Qt::Key_Left && event.key() <= Qt::Key_Down;
    if (isEditing()) {
        if (!marks || !isArrow || protocol().hasEdit()) return false;
        closeEditor();  // a click has opened the editor in the cell where the block begins
    }
    // Drops the mark but reports the key as not used, so that it still has its usual effect.
    if (event.matches(QKeySequence::SelectAll)) return unmark(), false;
    if (!marks) return false;

    // From right to left the higher columns lie at the left: from column 2, the left arrow gives 2
    // - (-1) = 3. At the edge setBlockEnd holds the end inside the table, and the key still counts
    // as used.
    const int forward = layoutDirection() == Qt::RightToLeft ? -1 : 1;
    const QPoint end = m_blockEnd.x() < 0 ? QPoint(table().currentCol(), table().currentRow()) : m_blockEnd;
    switch (event.key()) {
        case Qt::Key_Left:
            setBlockEnd(end.x() - forward, end.y());
            return true;
        case Qt::Key_Right:
            setBlockEnd(end.x() + forward, end.y());
            return true;
        case Qt::Key_Up:
            setBlockEnd(end.x(), nextRow(end.y(), -1));
            return true;
        case Qt::Key_Down:
            setBlockEnd(end.x(), nextRow(end.y(), 1));
            return true;
        default:
            return false;
    }
}

// ---- mouse

void TZyStringGrid::titleClicked(int col) {
    if (!finishEdit()) return;  // the typed text is stored before sorting moves its row
    const TEventEdit handler = table().OnTitleClick;
    const int index = table().RealToColumn(col);
    if (handler && !table().Readonly && index < table().columnCount()) handler(table().column(index), col, 0);
}

void TZyStringGrid::mouseReleased() {
    constexpr int narrowest = 10;
    // The least width is applied only when the button is let go, not during the drag. m_widened
    // stays set, as the layout goes on sparing that column, so it is checked here against the
    // columns there are now.
    if (m_widened > 0 && m_widened < table().VisibleColumn()) {
        int& width = table().column(table().RealToColumn(m_widened)).Width;
        width = std::max(width, narrowest);
    }
    // The next drag has to start from the widths it finds, not from those of this one.
    m_dragged.reset();
    if (const auto handler = table().OnResizeColumn) handler();
}

// What a list gave to a column on this screen is no part of its width, and the first that is taken back.
void TZyStringGrid::columnResized(int col, int width) {
    TZyColumn& column = table().column(table().RealToColumn(col));
    m_widened = col;
    if (isTyped()) {
        column.Width = width;
        return;
    }
    // The first drag at this window width records all columns as shown. From then on arrange takes
    // these widths instead of spreading, so the others stand still while one is dragged.
    if (m_chosen.empty() || m_chosenFor != viewport()->width()) {
        m_chosen.clear();
        for (int each = 0; each < geometryNow().columnCount(); ++each)
            m_chosen.push_back(geometryNow().columnWidth(each));
        m_chosenFor = viewport()->width();
    }
    const auto [own, shown] = m_dragged ? *m_dragged : m_dragged.emplace(column.Width, m_chosen[size_t(col)]);
    // A column with a width of its own of 100, shown at 160: dragged to 200 it gets 140, to 130 it
    // keeps 100, because only the extra is taken back, and to 80 it gets 80. Both start values
    // stay the same through the drag, so steps don't add up.
    column.Width = std::max(own + width - shown, std::min(own, width));
    m_chosen[size_t(col)] = width;
}

void TZyStringGrid::columnsChanged() {
    // These widths go by screen column; after a change of columns they would land on the wrong
    // ones.
    m_chosen.clear();
    TZyVelmoraGrid::columnsChanged();
}

void TZyStringGrid::footerChanged(TZyColumn& column) {
    TZyVelmoraGrid::footerChanged(column);
    // The width of a total counts when the columns are spread, so a longer one may need a new
    // layout. A typed grid isn't spread and can do without.
    if (!isTyped()) arrangeLater();
}

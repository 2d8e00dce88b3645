// Positions by arithmetic, corrected by the few rows that are hidden or higher.
#include "toolkit/grids/GridGeometry.h"

#include <algorithm>

// m_lefts gets one entry more than there are columns. Widths of 60, 100 and 80 give 0, 60, 160 and
// 240, the last being the total width.
void GridGeometry::setColumns(std::vector<int> widths) {
    m_widths = std::move(widths);
    m_lefts.assign(1, 0);
    for (const int width : m_widths) m_lefts.push_back(m_lefts.back() + width);
}

// Forgets all hidden and higher rows, so their heights have to be set after this call.
void GridGeometry::setRows(int count, int height) {
    m_rowCount = count;
    m_height = height;
    m_others.clear();
}

// m_others is sorted by row, which this search and the running shifts rely on.
std::vector<GridGeometry::Other>::const_iterator GridGeometry::otherFrom(int row) const {
    return std::lower_bound(m_others.begin(), m_others.end(), row,
                            [](const Other& other, int wanted) { return other.row < wanted; });
}

int GridGeometry::hiddenRows() const {
    return int(std::ranges::count(m_others, 0, &Other::height));
}

// An entry's shift is the sum of all deviations up to and including its own row. With a common
// height of 20, setting row 3 to 30 gives it a shift of 10, and row 4 starts at 3 * 20 + 10 = 70.
void GridGeometry::setRowHeight(int row, int height) {
    if (rowHeight(row) == height) return;
    const auto place = m_others.begin() + (otherFrom(row) - m_others.cbegin());
    const bool known = place != m_others.end() && place->row == row;
    // Has to be taken before the entry changes, as rowHeight reads it.
    const int change = height - rowHeight(row);
    auto next = place;
    // A row back at the common height needs no entry. The ones after it still have to move.
    if (known && height == m_height) {
        next = m_others.erase(place);
    } else if (known) {
        place->height = height;
    } else {
        // A new entry starts with the shift of the one before it. The loop below adds its own
        // change.
        const int before = place == m_others.begin() ? 0 : std::prev(place)->shift;
        next = m_others.insert(place, {row, height, before});
    }
    for (; next != m_others.end(); ++next) next->shift += change;
}

void GridGeometry::setView(QSize size, int above, int below, bool rightToLeft) {
    m_size = size;
    m_above = above;
    m_below = below;
    m_rightToLeft = rightToLeft;
}

// The limits come from the present sizes. The setters leave the scroll position alone, so it is
// only brought back within new limits by a further call.
void GridGeometry::scrollTo(int x, int y) {
    m_scrollX = std::clamp(x, 0, mostScrollX());
    m_scrollY = snapped(std::clamp(y, 0, mostScrollY()));
}

int GridGeometry::snapped(int y) const {
    const int row = rowContaining(y);
    const int top = rowTop(row);
    // Positions are rounded down to the start of a row, except at the very end. With nine rows of
    // 20 before the last and an area of 50, the limit 150 lies inside a row that starts at 140.
    // Staying there would cut off the last row, so the next start, 160, is taken.
    return top == y || y < mostScrollY() ? top : rowTop(row + 1);
}

int GridGeometry::rowHeight(int row) const {
    const auto other = otherFrom(row);
    return other != m_others.end() && other->row == row ? other->height : m_height;
}

// Counted from the top of row 1, without titles or scrolling. The nearest entry before the row
// holds all deviations above it.
int GridGeometry::rowTop(int row) const {
    const auto other = otherFrom(row);
    return (row - 1) * m_height + (other == m_others.begin() ? 0 : std::prev(other)->shift);
}

int GridGeometry::columnsWidth() const {
    return m_lefts.empty() ? 0 : m_lefts.back();
}

int GridGeometry::columnLeft(int col) const {
    return m_lefts[size_t(col)];
}

QRect GridGeometry::rowsArea() const {
    return QRect(0, m_above, m_size.width(), std::max(0, m_size.height() - m_above - m_below));
}

QRect GridGeometry::scrolledArea() const {
    return rowsArea().adjusted(m_rightToLeft ? 0 : fixedWidth(), 0, m_rightToLeft ? -fixedWidth() : 0, 0);
}

QRect GridGeometry::columnStrip(int col, int top, int height) const {
    // Column 0 stays in place while the others scroll.
    const int from = col == 0 ? 0 : columnLeft(col) - m_scrollX;
    const int left = m_rightToLeft ? m_size.width() - from - columnWidth(col) : from;
    return QRect(left, top, columnWidth(col), height);
}

QRect GridGeometry::cell(int col, int row) const {
    if (row == 0) return columnStrip(col, 0, m_above);
    return columnStrip(col, m_above + rowTop(row) - m_scrollY, rowHeight(row));
}

QRect GridGeometry::allColumns(int top, int height) const {
    const int width = std::min(m_size.width(), columnsWidth());
    return QRect(m_rightToLeft ? m_size.width() - width : 0, top, width, height);
}

QRect GridGeometry::row(int row) const {
    return allColumns(m_above + rowTop(row) - m_scrollY, rowHeight(row));
}

int GridGeometry::colAt(int x) const {
    const int from = m_rightToLeft ? m_size.width() - 1 - x : x;
    if (from < fixedWidth()) return m_widths.empty() ? -1 : 0;
    // The first left edge beyond the position belongs to the next column. Where a column of no
    // width shares its edge with the one after it, the latter is found.
    const auto next = std::upper_bound(m_lefts.begin(), m_lefts.end(), from + m_scrollX);
    return next == m_lefts.end() ? -1 : int(next - m_lefts.begin()) - 1;
}

int GridGeometry::firstShownCol() const {
    const auto next = std::upper_bound(m_lefts.begin(), m_lefts.end(), fixedWidth() + m_scrollX);
    return std::clamp(int(next - m_lefts.begin()) - 1, 1, std::max(1, columnCount() - 1));
}

int GridGeometry::rowAt(int y) const {
    if (y < m_above) return 0;
    const int inside = y - m_above + m_scrollY;
    return y >= m_size.height() - m_below || inside >= rowsHeight() ? -1 : rowContaining(inside);
}

// The last row that starts at or above a position; of hidden rows there the visible one after them.
int GridGeometry::rowContaining(int y) const {
    int low = 1, high = std::max(1, m_rowCount - 1);
    while (low < high) {
        // Rounded up, since otherwise two remaining rows would give `low` again and the loop
        // wouldn't end.
        const int middle = (low + high + 1) / 2;
        if (rowTop(middle) <= y)
            low = middle;
        else
            high = middle - 1;
    }
    return low;
}

int GridGeometry::lastShownRow() const {
    return std::min(m_rowCount - 1, rowContaining(m_scrollY + std::max(0, rowsArea().height() - 1)));
}

int GridGeometry::rowsOnPage() const {
    return std::max(1, rowsArea().height() / std::max(1, m_height));
}

int GridGeometry::mostScrollX() const {
    return std::max(0, columnsWidth() - m_size.width());
}

int GridGeometry::mostScrollY() const {
    return std::max(0, rowsHeight() - rowsArea().height());
}

// Gives the position that shows the cell with the least scrolling, without moving there. Column 0,
// row 0 and anything out of range leave their direction as it is.
QPoint GridGeometry::scrollFor(int col, int row) const {
    int x = m_scrollX, y = m_scrollY;
    if (col > 0 && col < columnCount()) {
        const int left = columnLeft(col) - fixedWidth();
        const int room = m_size.width() - fixedWidth();
        if (left + columnWidth(col) - x > room) x = left + columnWidth(col) - room;
        // Comes last, so that a column wider than the room shows its beginning.
        if (left < x) x = left;
    }
    if (row > 0 && row < m_rowCount) {
        const int top = rowTop(row), bottom = top + rowHeight(row);
        const int room = rowsArea().height();
        if (bottom - y > room) {  // scrolls to the beginning of a row from which the whole row shows
            y = rowTop(rowContaining(bottom - room));
            // With rows of 20 and a room of 50, row 5 ends at 100. Position 50 lies in row 3,
            // which starts at 40 and leaves 60 to show, so row 4 at 60 is taken.
            if (bottom - y > room) y = rowTop(rowContaining(bottom - room) + 1);
        }
        if (top < y) y = top;
    }
    return {x, y};
}

// Where the cells of a grid stand. Columns run from the reading side, screen column 0 stays in place while the others
// scroll, and a row costs the same whether it is the fifth or the hundred-thousandth: only rows of another height are
// remembered.
#pragma once

#include <QRect>

#include <vector>

class GridGeometry {
public:
    void setColumns(std::vector<int> widths);
    void setRows(int count, int height);  // rows 1 to count-1; forgets all other heights
    void setRowHeight(int row, int height);
    void setView(QSize size, int above, int below, bool rightToLeft);  // strips above and below the rows
    void scrollTo(int x, int y);                                       // y is moved to the start of a row

    int columnCount() const { return int(m_widths.size()); }
    int rowCount() const { return m_rowCount; }
    int hiddenRows() const;  // those without height
    int columnWidth(int col) const { return m_widths[size_t(col)]; }
    int rowHeight(int row) const;
    int rowTop(int row) const;  // from the first row, without scrolling
    int rowsHeight() const { return rowTop(m_rowCount); }
    int columnsWidth() const;
    int columnLeft(int col) const;  // from the reading side, without scrolling
    int fixedWidth() const { return m_widths.empty() ? 0 : m_widths.front(); }

    QRect rowsArea() const;
    QRect scrolledArea() const;          // of it, where the columns beside the fixed one are seen
    QRect cell(int col, int row) const;  // row 0: the strip above the rows
    QRect columnStrip(int col, int top, int height) const;
    QRect allColumns(int top, int height) const;  // as far as they reach: a strip beside them would look like cells
    QRect row(int row) const;
    int colAt(int x) const;     // -1 beside the columns
    int rowAt(int y) const;     // 0 above the rows, -1 below the last
    int firstShownCol() const;  // beside the fixed one
    int firstShownRow() const { return rowContaining(m_scrollY); }
    int lastShownRow() const;
    int rowsOnPage() const;

    int mostScrollX() const;
    int mostScrollY() const;
    // The scroll position nearest to the present one that shows the whole cell.
    QPoint scrollFor(int col, int row) const;

private:
    struct Other {
        int row, height, shift;  // shift: by how much the unusual heights up to this row move the rows below
    };

    int rowContaining(int y) const;
    int snapped(int y) const;
    std::vector<Other>::const_iterator otherFrom(int row) const;

    std::vector<int> m_widths, m_lefts;
    std::vector<Other> m_others;
    QSize m_size;
    int m_rowCount = 1, m_height = 24, m_above = 0, m_below = 0, m_scrollX = 0, m_scrollY = 0;
    bool m_rightToLeft = true;
};

// Screen row 0 is the header: title and value of the table's first column.
#include "toolkit/grids/ZyRStringGrid.h"

#include "toolkit/look/Fonts.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"

#include <QPainter>

TZyRStringGrid::TZyRStringGrid(QWidget* parent)
    : TZyVelmoraGrid(std::make_unique<GridTable>(TableKind::Transposed), nullptr, parent) {
    setDefaultRowHeight(30);
    start();
}

TZyRStringGrid::TZyRStringGrid(GridTable& table, QWidget* parent) : TZyVelmoraGrid(nullptr, &table, parent) {
    setDefaultRowHeight(30);
    start();
}

void TZyRStringGrid::setTitleWidth(int width) {
    m_titleWidth = width;
    arrangeLater();
}

// The table's columns stand as rows here, so the row goes through RealToColumn and the screen
// column doesn't matter. The header, row 0 or table column 0, gives null: drawStrips paints it,
// and it is no cell of the list.
TZyColumn* TZyRStringGrid::columnAt(int, int row) const {
    const int index = table().RealToColumn(row);
    return row > 0 && index > 0 ? &table().column(index) : nullptr;
}

QString TZyRStringGrid::textAt(int, int row) const {
    return table().cell(table().RealToColumn(row), row);
}

void TZyRStringGrid::arrange(GridGeometry& geometry) {
    // The value gets what the title leaves, but at least 40 pixels: beside a title of 130 in a
    // viewport of 150 it is 40 wide, not 20, and the list becomes wider than its window.
    geometry.setColumns({m_titleWidth, std::max(40, viewport()->width() - m_titleWidth)});
    geometry.setRows(table().VisibleColumn(), defaultRowHeight());
    geometry.setView(viewport()->size(), Measure::columnTitles, 0, layoutDirection() == Qt::RightToLeft);
}

// The table's row is dropped: realCol of the changed column takes its place, because that column
// is a row on this screen.
void TZyRStringGrid::cellChanged(int column, int) {
    TZyVelmoraGrid::cellChanged(column, table().realCol(column));
}

// Only the title's width is kept. The value column's width follows from it at the next arrange, so
// a drag of that column leaves nothing behind.
void TZyRStringGrid::columnResized(int col, int width) {
    if (col == 0) m_titleWidth = width;
}

QColor TZyRStringGrid::rowFill(int row) const {
    if (row == table().currentRow()) return selectedRowColor(table().HighColor);
    return alternateRowColor(row % 2 ? table().BColor : table().AColor);
}

void TZyRStringGrid::drawTitle(QPainter& painter, const QRect& cell, const TZyColumn& column, bool selected) {
    const Theme& colours = theme();
    painter.fillRect(cell, colours.alt);
    QString title = column.Title;
    // The star goes to columns whose IsNull is off, and only where the table has ShowImportant
    // set. Column 0, the header, never gets one.
    if (!column.IsNull && column.index() > 0 && table().AdvOptions.testFlag(ShowImportant))
        title += QStringLiteral(" *");
    QFont font = fontOf(column.TitleFont, FontUse::ColumnTitle);
    font.setBold(selected);
    const Qt::Alignment start = layoutDirection() == Qt::RightToLeft ? Qt::AlignRight : Qt::AlignLeft;
    drawCellText(painter, cell.adjusted(Measure::cellMargin, 0, -Measure::cellMargin, 0), title,
                 {font, selected ? colours.text : colours.text2, colours.alt, start, readingDirection(title)});
}

void TZyRStringGrid::drawFixedCell(QPainter& painter, int row, const QRect& cell) {
    // The dividing line belongs on the side of the values: at the right of the title, or at its
    // left when the layout runs from right to left.
    const int edge = layoutDirection() == Qt::RightToLeft ? cell.left() : cell.right();
    if (const TZyColumn* column = columnAt(0, row))
        drawTitle(painter, cell.adjusted(0, 0, 0, -1), *column, row == table().currentRow());
    painter.fillRect(edge, cell.top(), 1, cell.height(), theme().line);
}

void TZyRStringGrid::drawStrips(QPainter& painter, const QRect& dirty) {
    const Theme& colours = theme();
    GridGeometry& geometry = geometryNow();
    const int height = geometry.rowsArea().top();
    // Nothing to do when the dirty part begins below the strip; and without columns there is no
    // column 0 to read.
    if (dirty.top() >= height || table().columnCount() == 0) return;
    const TZyColumn& header = table().column(0);
    drawTitle(painter, geometry.columnStrip(0, 0, height), header, true);
    const QRect value = geometry.columnStrip(1, 0, height);
    const QString text = header.Value();
    painter.fillRect(value, colours.alt);
    drawCellText(painter, value.adjusted(Measure::cellMargin, 0, -Measure::cellMargin, 0), text,
                 {fontOf(header.TitleFont, FontUse::ColumnTitle), colours.text, colours.alt, alignmentOf(header),
                  readingDirection(text)});
    // Drawn last, since the fills of title and value both reach down to this bottom pixel and
    // would cover the line.
    painter.fillRect(0, height - 1, value.width() + m_titleWidth, 1, colours.edge);
}

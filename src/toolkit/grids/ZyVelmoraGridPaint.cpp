// Painting of the rows. Only what the damaged part shows is touched, so a repaint costs the same for any number of
// rows. Fills come first, then the long lines, then the texts.
#include "toolkit/grids/EmptyNote.h"
#include "toolkit/grids/FigureSize.h"
#include "toolkit/grids/GridInplaceEdit.h"
#include "toolkit/grids/ZyVelmoraGrid.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QPaintEvent>
#include <QPainter>

// Style that all cells of a column share, worked out once for each repaint.
struct TZyVelmoraGrid::ColumnLook {
    const TZyColumn* column;
    CellStyle style;
    QColor fill;
    bool isAmount;
    double rowPoints = 0;  // size of the figures in the row that is being painted; 0: they have room
};

TZyVelmoraGrid::ColumnLook TZyVelmoraGrid::lookOf(const TZyColumn* column) const {
    if (!column) return {};
    ColumnLook look{
        column, {columnFont(*column), {}, {}, alignmentOf(*column)}, fillColor(column->Color), isAmount(*column)};
    return look;
}

// The rows are painted inside a clip on their own area and the strips after it is lifted, so a
// partly scrolled row can't spill over them. geometryNow() comes first because the helpers called
// from here read m_geometry directly.
void TZyVelmoraGrid::paintEvent(QPaintEvent* event) {
    GridGeometry& geometry = geometryNow();
    const QRect dirty = event->rect();
    QPainter painter(viewport());
    painter.fillRect(dirty, theme().surface);
    const QRegion damagedRows = event->region() & geometry.rowsArea();
    if (!damagedRows.isEmpty() && geometry.columnCount() > 0) {
        painter.save();
        painter.setClipRegion(damagedRows);
        if (hasRecords())
            drawRows(painter, damagedRows.boundingRect());
        else
            drawEmptyNote(painter, geometry.rowsArea(), m_emptySentence, m_emptyHelp);
        painter.restore();
    }
    drawStrips(painter, dirty);
    // isAimed() later checks a real mouse click against this record of what was on screen.
    if (m_table.face() == this) m_seen.painted(m_table, geometry);  // else the rows are still being written
}

void TZyVelmoraGrid::drawRows(QPainter& painter, const QRect& dirty) {
    // The damage may begin above the first row, where rowAt() gives a smaller number, or end below
    // the last one, where it gives a negative number. Both ends are then replaced by the shown
    // range.
    const int first = std::max(m_geometry.firstShownRow(), m_geometry.rowAt(dirty.top()));
    const int below = m_geometry.rowAt(dirty.bottom());
    const int last = below < 0 ? m_geometry.lastShownRow() : below;
    std::vector<int> cols;  // also those beside the damaged part: they have a say in the size of its figures
    for (int col = 1; col < m_geometry.columnCount(); ++col)
        if (m_geometry.columnStrip(col, dirty.top(), 1).intersects(m_geometry.rowsArea())) cols.push_back(col);

    for (int row = first; row <= last; ++row) painter.fillRect(m_geometry.row(row), rowFill(row));
    drawLines(painter, cols, first, last);

    // Runs parallel to cols: looks[at] belongs to cols[at]. It stays empty for a transposed table,
    // so there each cell asks for its own look and amounts of a row aren't aligned.
    std::vector<ColumnLook> looks;
    const QRect view = m_geometry.scrolledArea();
    if (m_table.kind() != TableKind::Transposed)
        for (const int col : cols) {
            looks.push_back(lookOf(columnAt(col, first)));
            // Only a column that isn't wholly within the scrolled area gets a view.
            if (!view.contains(m_geometry.columnStrip(col, view.top(), 1))) looks.back().style.view = view;
        }
    for (int row = first; row <= last; ++row) {
        if (m_geometry.rowHeight(row) == 0) continue;
        // Must come before the cells of the row, because it overwrites the rowPoints that
        // drawCell() reads.
        alignFigures(looks, cols, row);
        for (size_t at = 0; at < cols.size(); ++at)
            drawCell(painter, cols[at], row, looks.empty() ? lookOf(columnAt(cols[at], row)) : looks[at]);
        // Drawn after the other cells, so it covers what they may have painted in its place.
        drawFixedCell(painter, row, m_geometry.cell(0, row));
    }
    drawCurrent(painter);
}

// alignFigures() and drawCell() both measure with this width, otherwise a size found by the first
// wouldn't fit in the second.
QRect TZyVelmoraGrid::placeOfText(const QRect& cell) const {
    return withoutLines(cell).adjusted(Measure::cellMargin, 0, -Measure::cellMargin, 0);
}

// Amounts of a row have the size of the smallest: a larger one would look like the more important. Numbers and kinds of
// papers keep theirs, and a column that is too narrow for any figure leaves the others as they are.
void TZyVelmoraGrid::alignFigures(std::vector<ColumnLook>& looks, const std::vector<int>& cols, int row) const {
    const auto isAligned = [](const ColumnLook& look) {
        return look.column && (look.column->ColumnType == EtCurency || isQuantity(*look.column));
    };
    double points = 0;
    // Sizes are tried on a copy of the style. With a usual size of 10, amounts that fit at 10, 9
    // and 8 give 8 for the row. One that fits at no size is passed over, and drawCell() shrinks it
    // by itself.
    for (size_t at = 0; at < looks.size(); ++at) {
        if (!isAligned(looks[at])) continue;
        CellStyle style = looks[at].style;
        adjustText(row, style);
        const double usual = style.font.pointSizeF();
        const QString text = shownText(*looks[at].column, textAt(cols[at], row));
        const bool fits = shrinkToFit(style.font, text, placeOfText(m_geometry.cell(cols[at], row)).width());
        const double fitting = style.font.pointSizeF();
        if (fits && fitting < usual) points = points > 0 ? std::min(points, fitting) : fitting;
    }
    // Written for each look, also with 0, since the looks are reused and would else keep the size
    // of the row before.
    for (ColumnLook& look : looks) look.rowPoints = isAligned(look) ? points : 0;
}

void TZyVelmoraGrid::drawLines(QPainter& painter, const std::vector<int>& cols, int first, int last) {
    const Theme& colours = theme();
    const bool rightToLeft = layoutDirection() == Qt::RightToLeft;
    const int top = m_geometry.row(first).top(), bottom = m_geometry.row(last).bottom();
    const auto edgeOf = [&](int col) {
        const QRect cell = m_geometry.columnStrip(col, 0, 1);
        return rightToLeft ? cell.left() : cell.right();
    };
    // QRect::bottom() is the last pixel inside, hence the 1: rows from y 20 to 79 need a line of
    // 60.
    for (const int col : cols) painter.fillRect(edgeOf(col), top, 1, bottom - top + 1, colours.line);
    for (int row = first; row <= last; ++row) {
        const QRect strip = m_geometry.row(row);
        if (strip.isEmpty()) continue;
        const bool selected = row == m_table.currentRow();
        // QColor::darker() makes a colour lighter for factors below 100, so 80 lifts the line off
        // the fill in the dark theme and 110 deepens it in the light one.
        const QColor line = selected ? rowFill(row).darker(colours.dark ? 80 : 110) : colours.line;
        painter.fillRect(strip.left(), strip.bottom(), strip.width(), 1, line);
        // The selected row paints its pieces of the column lines again, over the long ones drawn
        // before.
        for (const int col : cols)
            if (selected) painter.fillRect(edgeOf(col), strip.top(), 1, strip.height(), line);
    }
}

void TZyVelmoraGrid::drawCell(QPainter& painter, int col, int row, const ColumnLook& look) {
    if (!look.column) return;
    const Theme& colours = theme();
    const TZyColumn& column = *look.column;
    const QRect cell = m_geometry.cell(col, row);
    const QRect inside = withoutLines(cell);
    const bool current = col == m_table.currentCol() && row == m_table.currentRow();
    const bool entry = current && hasKeyboard() && m_protocol->canEdit();

    // The entry colour wins over the block's, and the block's over the column's own. The fill is
    // also kept for the text colours below, so it has to be settled first.
    QColor fill = rowFill(row);
    if (entry || inBlock(col, row))
        fill = entry ? colours.entry : colours.soft;
    else if (look.fill.isValid() && fillsCells(row))
        fill = look.fill;
    // drawRows() has already filled the row, so only a different colour is painted, and inside the
    // lines to leave them standing.
    if (fill != rowFill(row)) painter.fillRect(inside, fill);
    if (current && isEditing()) return;  // the editor shows the text

    const QString stored = textAt(col, row);
    switch (column.ColumnType) {
        case EtBoolean:
            // Any text that isn't empty counts as ticked. The box of 15 pixels reaches 7 to each
            // side of the centre; another column model shows nothing.
            if (column.ColumnModel == EmCheckbox)
                drawCheckBox(&painter, QRect(cell.center().x() - 7, cell.center().y() - 7, 15, 15), !stored.isEmpty(),
                             !column.ReadOnly);
            return;
        case EtImage:
        case EtMultiMedia:
            return drawPictureMark(painter, inside, stored.trimmed().isEmpty() ? colours.line : colours.text2,
                                   column.ColumnType == EtMultiMedia);
        case EtTasvir:
            return drawPictureFile(painter, inside, stored);
        default:
            break;
    }

    const QString text = shownText(column, stored);
    if (text.isEmpty()) return;
    CellStyle style = look.style;
    // A stored value that isn't in IndexList gives index -1 and so falls back on the colour of the
    // column's font.
    style.color =
        textColor(column.ItemColors.value(column.IndexList.indexOf(stored.trimmed()), column.Font.color), fill);
    if (look.isAmount && isZero(text)) style.color = zeroColor(fill);
    // Comes after the test for zero, so a leading minus has the last word on the colour.
    if (look.isAmount && text.startsWith(QLatin1Char('-'))) style.color = colours.danger;
    if (!look.isAmount) style.direction = readingDirection(text);
    adjustText(row, style);
    const QRect place = placeOfText(cell);
    if (look.isAmount) {
        // The row's size may only reduce the font. The shrinking after it is still needed where
        // rowPoints is 0 or this cell fitted at no size.
        if (look.rowPoints > 0) style.font.setPointSizeF(std::min(style.font.pointSizeF(), look.rowPoints));
        shrinkToFit(style.font, text, place.width());
    }
    drawLinesOfText(painter, place, column, text, style);
}

// Words on both sides of a line break stay apart.
static QString onOneLine(const QString& text) {
    if (!text.contains(u'\n') && !text.contains(u'\r')) return text;
    // The pair goes first, else a Windows line break would leave two spaces instead of one.
    return QString(text).replace(QStringLiteral("\r\n"), QStringLiteral(" ")).replace(u'\n', u' ').replace(u'\r', u' ');
}

// In two-line mode two lines where the column's text has a break, else one.
void TZyVelmoraGrid::drawLinesOfText(QPainter& painter, const QRect& place, const TZyColumn& column,
                                     const QString& text, const CellStyle& style) {
    const bool twoLines = column.ColumnType == EtText && m_table.AdvOptions.testFlag(ShowTwoLine);
    const QString broken = twoLines ? m_table.twoLines(column.index(), text) : onOneLine(text);
    // A carriage return marks the break. onOneLine() has removed them all, so one-line mode always
    // gives -1 here.
    const int end = int(broken.indexOf(u'\r'));
    const bool sentence = style.direction == Qt::RightToLeft;
    const auto shown = [sentence](const QString& line) {
        return sentence ? withWholeNumbers(withSentenceDigits(line)) : line;
    };
    if (end < 0) return drawCellText(painter, place, shown(text), style);
    // The halves are moved towards each other by 2 pixels each: in a place 40 high, the lines of
    // 20 start at 2 and 18.
    QRect line(place.left(), place.top(), place.width(), place.height() / 2);
    drawCellText(painter, line.translated(0, 2), shown(broken.left(end)), style);
    const QString rest = broken.mid(end + 1).replace(QLatin1Char('\r'), QString());
    drawCellText(painter, line.translated(0, line.height() - 2), shown(rest), style);
}

// The frame stands on the grid lines around the cell, so nothing moves when it comes.
void TZyVelmoraGrid::drawCurrent(QPainter& painter) {
    const int col = m_table.currentCol(), row = m_table.currentRow();
    if (col >= m_geometry.columnCount() || row < 1 || row >= m_geometry.rowCount()) return;
    const Theme& colours = theme();
    const QRect cell = m_geometry.cell(col, row);
    // mousePressEvent() asks the same two methods, so the button reacts exactly where it is drawn.
    const CellButton button = cellButton();
    const QRect place = cellButtonRect();
    if (button == CellButton::List) drawChevron(&painter, place, Qt::DownArrow, colours.text2);
    if (button == CellButton::Dots)
        drawIcon(&painter, QStringLiteral("three-dots"), QRect(place.center().x() - 6, place.center().y() - 5, 12, 12),
                 colours.text2);
    const bool focused = hasKeyboard();
    // A cell holds its bottom line and the one at its far edge; the other two belong to its
    // neighbours. The frame therefore grows one pixel upwards and one towards the side where the
    // row begins.
    const QRect frame = layoutDirection() == Qt::RightToLeft ? cell.adjusted(0, -1, 1, 0) : cell.adjusted(-1, -1, 0, 0);
    drawBox(&painter, frame, {}, focused ? colours.accent : colours.foot, focused ? 2 : 1, 0);
}

// The strips of the record grid: groups and titles above the rows, row numbers beside them, totals below.
#include "session/Texts.h"
#include "toolkit/grids/FigureSize.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"
#include "toolkit/table/ShownFigure.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/Texts.h"

#include <QPainter>

// Sizes and paints the strips around the scrolled rows. The height methods decide how much room
// each strip gets, and a height of 0 means the strip is absent. drawStrips looks at the dirty
// rectangle and paints the strips above the rows, the totals, or both; row number cells are
// painted one by one through drawFixedCell. Scrolled columns come before column 0, which must
// cover what has moved beneath it. Totals are collected first and painted in a second pass,
// because their common font size is known only after the last one.
int TZyStringGrid::groupsHeight() const {
    return table().groupSpans(1).empty() ? 0 : Measure::columnGroups;
}

// The result includes the group strip, which is why drawTitle begins at groupsHeight() and not at
// 0.
int TZyStringGrid::titlesHeight() const {
    int height = Measure::columnTitles;
    for (const int index : table().screenColumns()) {
        const TZyColumn& column = table().column(index);
        // Only a turned title can make the strip higher: one that measures 90 pixels asks for 102,
        // and the highest demand wins.
        if (column.TitleVAlign != VtaNone) height = std::max(height, turnedSize(column, column.Title).height() + 12);
    }
    return height + groupsHeight();
}

int TZyStringGrid::footerHeight() const {
    const auto& shown = table().screenColumns();
    const bool used = std::any_of(shown.begin(), shown.end(),
                                  [this](int index) { return table().column(index).FooterKind != fkNone; });
    // An explicit setting in m_footer wins in both directions; only without one do the visible
    // columns decide.
    return m_footer.value_or(used) ? Measure::footer : 0;
}

void TZyStringGrid::drawStrips(QPainter& painter, const QRect& dirty) {
    const Theme& colours = theme();
    GridGeometry& geometry = geometryNow();
    const QRect area = geometry.rowsArea();
    const int columns = geometry.columnCount();
    if (dirty.top() < area.top()) {
        painter.fillRect(geometry.allColumns(0, area.top()), colours.alt);
        FillGroupHeaderGrid(painter);
        for (int col = 1; col < columns; ++col) drawTitle(painter, col);
        if (columns > 0) {
            // Filled again after the other titles, since a scrolled title may have been painted
            // into this place.
            painter.fillRect(geometry.columnStrip(0, 0, area.top()), colours.alt);
            drawTitle(painter, 0);
        }
        // This line takes the lowest pixel row of the titles, so it has to follow the fills that
        // would cover it.
        painter.fillRect(geometry.allColumns(area.top() - 1, 1), colours.edge);
    }
    if (footerHeight() > 0 && dirty.bottom() > area.bottom()) FillFooterGrid(painter);
}

// A short line at the far edge of a column.
void TZyStringGrid::drawSeparator(QPainter& painter, const QRect& strip) const {
    // Columns run from right to left in that layout, so the far edge is the left one.
    // QRect::right() is the last pixel inside, which keeps the line within the strip.
    const int x = layoutDirection() == Qt::RightToLeft ? strip.left() : strip.right();
    painter.fillRect(x, strip.top() + 5, 1, strip.height() - 10, theme().edge);
}

void TZyStringGrid::drawTitle(QPainter& painter, int col) {
    const Theme& colours = theme();
    const TZyColumn& column = table().column(table().RealToColumn(col));
    const int top = groupsHeight();
    const QRect strip = geometryNow().columnStrip(col, top, geometryNow().rowsArea().top() - top);
    // An invalid colour means the column has none of its own, and the background from drawStrips
    // stays.
    const QColor fill = fillColor(column.TitleColor);
    if (fill.isValid()) painter.fillRect(strip, fill);
    drawSeparator(painter, strip);

    QString title = column.Title;
    // Nobody has given the column a title.
    if (col == 0 && title == TZyColumn().Title) title = Phrase{u"ردیف", u"Row", u"م"};
    if (!column.IsNull && col > 0 && table().AdvOptions.testFlag(ShowImportant)) title += QStringLiteral(" *");
    // A font colour of 0 counts as not set. Any other colour is passed to textColor together with
    // the background it will stand on.
    const QColor colour = column.TitleFont.color == 0
                              ? colours.text2
                              : textColor(column.TitleFont.color, fill.isValid() ? fill : colours.alt);
    // A turned title ends here, so it gets no sort arrow.
    if (column.TitleVAlign != VtaNone) {
        painter.setPen(colour);
        return drawTurnedTitle(painter, strip, column, title);
    }
    QRect place = strip.adjusted(Measure::cellMargin, 0, -Measure::cellMargin, 0);
    Qt::Alignment alignment = col == 0 ? Qt::AlignCenter : alignmentOf(column);
    if (col == 0) place = strip.adjusted(2, 0, -2, 0);
    const bool isSorted = column.SortIndex > 0 && table().SortKind >= 0;  // below 0 the rows came in another order
    if (isSorted) {  // the arrow stands beside the text, on the side where it ends
        // Centred titles have their arrow on the left as well, like right-aligned ones. With
        // place.left() at 100 the arrow covers 97 to 108 and the text starts at 112.
        const bool left = !(alignment & Qt::AlignLeft);
        const QRect arrow(left ? place.left() - 3 : place.right() - 9, strip.top(), 12, strip.height());
        drawChevron(&painter, arrow, table().SortKind == 0 ? Qt::UpArrow : Qt::DownArrow, colours.accent);
        left ? place.setLeft(place.left() + 12) : place.setRight(place.right() - 12);
    }
    CellStyle style{fontOf(column.TitleFont, FontUse::ColumnTitle), colour, fill, alignment, readingDirection(title)};
    drawCellText(painter, place, title, style);
}

void TZyStringGrid::FillGroupHeaderGrid(QPainter& painter) {
    const Theme& colours = theme();
    const int height = groupsHeight();
    if (height == 0) return;
    for (const GroupSpan& span : table().groupSpans(1)) {
        // Uniting the strips of the first and last column also covers those between them, in
        // either layout direction.
        const QRect strip =
            geometryNow().columnStrip(span.firstCol, 0, height) | geometryNow().columnStrip(span.lastCol, 0, height);
        const int x = layoutDirection() == Qt::RightToLeft ? strip.left() : strip.right();
        painter.fillRect(x, 3, 1, height - 3, colours.edge);
        // A span without a title still gets its edge line, but neither underline nor text.
        if (span.title.trimmed().isEmpty()) continue;
        painter.fillRect(strip.left() + 8, height - 2, strip.width() - 16, 1, colours.foot);
        const FontSpec font = span.group ? span.group->Font : FontSpec();
        CellStyle style{fontOf(font, FontUse::Label), textColor(font.color, colours.alt), colours.alt, Qt::AlignCenter,
                        readingDirection(span.title)};
        if (font.color == 0) style.color = colours.text2;
        // The text area ends one pixel above the underline: at a height of 24 they lie at 21 and
        // 22.
        drawCellText(painter, strip.adjusted(8, 1, -8, -2), span.title, style);
    }
}

void TZyStringGrid::drawFixedCell(QPainter& painter, int row, const QRect& cell) {
    const Theme& colours = theme();
    const bool selected = row == table().currentRow();
    const bool rightToLeft = layoutDirection() == Qt::RightToLeft;
    const QRect inside = cell.adjusted(0, 0, 0, -1);
    painter.fillRect(inside, colours.alt);
    painter.fillRect(rightToLeft ? cell.left() : cell.right(), cell.top(), 1, cell.height(), colours.line);

    const TColor colour = table().rowState(row).Color;
    if (fillColor(colour).isValid())  // the row's colour stays visible while the row is selected
        painter.fillRect(rightToLeft ? cell.left() : cell.right() - 3, cell.top(), 4, cell.height() - 1,
                         rowBarColor(colour));
    // A pick list on column 0 replaces the numbers by names. Rows count from 1 and the list from
    // 0; value() gives an empty text for a row beyond its end.
    const QStringList& names = table().column(0).PickList;
    const QString text = names.isEmpty() ? QString::number(row) : names.value(row - 1);
    drawCellText(painter, inside, text,
                 {textFont(10, selected), selected ? colours.text : colours.text3, colours.alt, Qt::AlignCenter,
                  readingDirection(text)});
}

// The widest text column without a total of its own tells the number of rows.
int TZyStringGrid::countColumn() const {
    int best = -1;
    for (int col = 1; col < table().VisibleColumn(); ++col) {
        const TZyColumn& column = table().column(table().RealToColumn(col));
        if (column.ColumnType != EtText || column.FooterKind != fkNone || !column.FooterResult.isEmpty()) continue;
        // The comparison is strict, so the first of equally wide columns wins: widths 80, 120, 120
        // in columns 1 to 3 give column 2.
        if (best < 0 || column.Width > table().column(table().RealToColumn(best)).Width) best = col;
    }
    return best;
}

QString TZyStringGrid::totalText(int col) const {
    const TZyColumn& column = table().column(table().RealToColumn(col));
    const bool isPlain = column.ColumnType == EtNumber && textToNumber(column.FooterResult);  // scripts read it so
    if (isPlain) return FormatThousands(column.FooterResult);
    // A count is a number of rows and not a value of the column, so it bypasses the column's own
    // format.
    return column.FooterKind == fkCount ? column.FooterResult : shownFigure(column, column.FooterResult);
}

// A total that lost its last digits would read as a smaller one: it takes the room of empty neighbours on its left.
QRect TZyStringGrid::totalPlace(int col, int textWidth) {
    const QRect strip = geometryNow().columnStrip(col, geometryNow().rowsArea().bottom() + 1, footerHeight());
    QRect place = strip.adjusted(Measure::cellMargin, 1, -Measure::cellMargin, 0);
    // The left neighbour on the screen has the next higher number in a right-to-left layout, the
    // next lower one otherwise.
    const int step = layoutDirection() == Qt::RightToLeft ? 1 : -1;
    for (int next = col + step; next > 0 && next < geometryNow().columnCount() && place.width() < textWidth;
         next += step) {
        // The column with the row count has an empty FooterResult but shows text all the same, so
        // it must be tested separately.
        if (next == countColumn() || !table().column(table().RealToColumn(next)).FooterResult.isEmpty()) break;
        // Only the left edge moves. A total 130 wide in a place of 80 takes an empty neighbour of
        // 100 and has 180, which ends the loop.
        place.setLeft(geometryNow().columnStrip(next, strip.top(), strip.height()).left() + Measure::cellMargin);
    }
    return place;
}

// All totals of a line have the size of the smallest: next to each other a larger one would look like the more
// important.
void TZyStringGrid::FillFooterGrid(QPainter& painter) {
    const Theme& colours = theme();
    GridGeometry& geometry = geometryNow();
    const int top = geometry.rowsArea().bottom() + 1, height = footerHeight();
    painter.fillRect(geometry.allColumns(top, height), colours.alt);
    const int counted = countColumn();
    const int last = table().rowCount() - 1;
    // Row 0 is no record, so the last index is also the number of rows. Hidden rows and an
    // untouched last row don't count: with rowCount() 11, two hidden and the last untouched, 10 -
    // 2 - 1 gives 7.
    const int rows = hasRecords() ? last - geometry.hiddenRows() - int(isUntouched(table(), last)) : 0;
    struct Total {
        QString text;
        QRect place;
        CellStyle style;
    };
    std::vector<Total> totals;
    // Starting from the normal text size keeps totals from becoming larger than it.
    double points = textFont().pointSizeF();
    for (int col = 1; col < geometry.columnCount(); ++col) {
        drawSeparator(painter, geometry.columnStrip(col, top, height));
        const TZyColumn& column = table().column(table().RealToColumn(col));
        // Without counted rows all texts stay empty, and the strip shows only its background and
        // lines.
        QString text = rows == 0 ? QString() : totalText(col);
        CellStyle style{columnFont(column), colours.text, colours.alt, alignmentOf(column)};
        if (col == counted && rows > 0) {
            text = QStringLiteral("%1 %2").arg(rows).arg(Phrase{u"ردیف", rows == 1 ? u"row" : u"rows", u"صف"}.text());
            style.font = textFont();
        }
        if (text.isEmpty()) continue;
        // Bold has to be set before the width is measured below, as it changes the advance of the
        // text.
        style.font.setBold(true);
        if (isAmount(column) && text.startsWith(QLatin1Char('-')))
            style.color = colours.danger;
        else if (!isAmount(column))
            style.direction = readingDirection(text);
        style.view = geometry.scrolledArea();
        const QRect place = totalPlace(col, QFontMetrics(style.font).horizontalAdvance(text));
        // Only amounts shrink, and each shrinks to its own place first; sizes of 10, 10 and 8 then
        // make 8 the size for the whole line.
        if (isAmount(column)) shrinkToFit(style.font, text, place.width());
        points = std::min(points, style.font.pointSizeF());
        totals.push_back({text, place, style});
    }
    for (Total& total : totals) {
        total.style.font.setPointSizeF(points);
        painter.fillRect(total.place, colours.alt);  // no separators under the text
        drawCellText(painter, total.place, total.text, total.style);
    }
    if (geometry.columnCount() > 0) {  // above what is scrolled below it
        const QRect fixed = geometry.columnStrip(0, top, height);
        painter.fillRect(fixed, colours.alt);
        drawSeparator(painter, fixed);
    }
    // Drawn last because the fill of column 0 covers this pixel row too.
    painter.fillRect(geometry.allColumns(top, 1), colours.foot);
}

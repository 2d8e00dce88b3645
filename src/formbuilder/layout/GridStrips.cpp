// Contents and painting of the strips.
#include "formbuilder/layout/GridStrips.h"

#include "toolkit/look/Fonts.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QPainter>

namespace {

// Makes a cell for every visible column, even one without a footer, because the widths of the
// earlier cells place the later ones. `total` is asked only for columns with a footer and gets the
// screen column, not the real one. If no column has a footer the result is empty, which makes
// setCells() hide the strip.
std::vector<StripCell> footerCells(const GridTable& columns, const std::function<QString(int)>& total) {
    std::vector<StripCell> cells;
    bool any = false;
    for (int col = 0; col < columns.VisibleColumn(); ++col) {
        const TZyColumn& column = columns.column(columns.RealToColumn(col));
        const bool summed = column.FooterKind != fkNone;
        any = any || summed;
        cells.push_back({summed ? total(col) : QString(), column.Width, column.Alignment, column.PrintWidth, 0});
    }
    return any ? cells : std::vector<StripCell>();
}

}  // namespace

std::vector<StripCell> FillFooterGrid(GridTable& columns) {
    return footerCells(columns, [&](int col) {
        TZyColumn& column = columns.column(columns.RealToColumn(col));
        // Leaves its result in the column itself, so this variant needs a table it may change.
        columns.CalculateFooter(column);
        return column.FooterResult;
    });
}

// The numbers come from the caller; the table supplies only the columns. FooterKind merely decides
// whether `sum` is asked, not how it adds up.
std::vector<StripCell> FillFooterGridFromDBGrid(const GridTable& columns, const std::function<double(int)>& sum) {
    return footerCells(columns, [&](int col) { return FormatThousands(FormatRoundNumber(WithDecimals, sum(col))); });
}

std::vector<StripCell> FillGroupHeaderGrid(const GridTable& columns, int firstScrolled) {
    std::vector<StripCell> cells;
    bool any = false;
    for (const GroupSpan& span : columns.groupSpans(firstScrolled)) {
        // Spans without a group still get a cell, to keep the later names above their columns. A
        // span from column 2 to column 4 has 2 further columns.
        any = any || span.group;
        cells.push_back({span.title, span.width, taCenter, span.printWidth, span.lastCol - span.firstCol});
    }
    return any ? cells : std::vector<StripCell>();
}

GridStrip::GridStrip(Kind kind, QWidget* parent) : QWidget(parent), m_kind(kind) {
    setFixedHeight(kind == Kind::Footer ? Measure::footer : Measure::columnGroups);
    hide();
}

void GridStrip::setCells(std::vector<StripCell> cells) {
    m_cells = std::move(cells);
    setVisible(!m_cells.empty());
    update();
}

void GridStrip::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const Theme& colours = theme();
    const bool footer = m_kind == Kind::Footer;
    painter.fillRect(rect(), colours.alt);
    if (footer) painter.fillRect(0, 0, width(), 1, colours.foot);
    painter.setFont(footer ? amountFont(10, true) : textFont(9));
    painter.setPen(footer ? colours.text : colours.text2);

    // Width taken so far, counted from the side where reading starts. In a right-to-left strip 500
    // wide, a first cell of 100 starts at x 400 and a second of 80 at x 320.
    int used = 0;
    for (const StripCell& cell : m_cells) {
        const QRect place(layoutDirection() == Qt::RightToLeft ? width() - used - cell.width : used, 0, cell.width,
                          height());
        used += cell.width;
        const Qt::Alignment side = cell.alignment == taCenter        ? Qt::AlignHCenter
                                   : cell.alignment == taLeftJustify ? Qt::AlignLeft
                                                                     : Qt::AlignRight;
        // AlignAbsolute stops Qt from swapping left and right in a right-to-left layout, so a
        // column's alignment means the same side in both directions.
        painter.drawText(place.adjusted(Measure::cellMargin, 0, -Measure::cellMargin, 0),
                         int(side | Qt::AlignAbsolute | Qt::AlignVCenter), cell.text);
        // The line under a group name stops a margin short of both ends, so the lines of
        // neighbouring groups don't run together.
        if (!footer && !cell.text.isEmpty())
            painter.fillRect(place.left() + Measure::cellMargin, height() - 2, place.width() - 2 * Measure::cellMargin,
                             1, colours.foot);
    }
}

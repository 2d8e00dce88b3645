/*
 * Breaks a row of items into lines by their size hints and places them line by line. linesFor does
 * the breaking for both heightForWidth and setGeometry, so the height asked for and the lines
 * really set agree as long as the width is the same. Nothing is cached: each call measures the
 * items again. Hidden items count as empty and take no room.
 */
#include "toolkit/look/LineLayout.h"

#include <QStyle>
#include <QWidget>

std::vector<LineLayout::Line> LineLayout::linesFor(int width) const {
    std::vector<Line> lines;
    for (int index = 0; index < count(); ++index) {
        if (itemAt(index)->isEmpty()) continue;
        const QSize size = itemAt(index)->sizeHint();
        // Items of 100, 80 and 90 px with a spacing of 8 in 200 px: 100 + 8 + 80 = 188 fits, 188 +
        // 8 + 90 = 286 doesn't, so the third opens a line. An item wider than the whole width gets
        // a line of its own.
        if (lines.empty() || lines.back().width + spacing() + size.width() > width)
            lines.push_back({index, index + 1, size.width(), size.height()});
        else
            lines.back() = {lines.back().first, index + 1, lines.back().width + spacing() + size.width(),
                            std::max(lines.back().height, size.height())};
    }
    return lines;
}

int LineLayout::heightForWidth(int width) const {
    const QMargins around = contentsMargins();
    // Each line adds its height and one spacing, so one spacing is taken off beforehand. Without
    // lines the sum can fall below zero, which the last step prevents.
    int height = around.top() + around.bottom() - spacing();
    for (const Line& line : linesFor(width - around.left() - around.right())) height += line.height + spacing();
    return std::max(0, height);
}

QSize LineLayout::minimumSize() const {
    QSize widest;
    // The widest single item sets the least width, since the items can stand one below the other.
    for (int index = 0; index < count(); ++index)
        if (!itemAt(index)->isEmpty()) widest = widest.expandedTo(itemAt(index)->sizeHint());
    return widest.grownBy(contentsMargins());
}

void LineLayout::setGeometry(const QRect& place) {
    QLayout::setGeometry(place);
    const QRect inside = place.marginsRemoved(contentsMargins());
    // The layout must belong to a widget by now, as its direction decides the side from which the
    // lines start.
    const Qt::LayoutDirection direction = parentWidget()->layoutDirection();
    int top = inside.top();
    for (const Line& line : linesFor(inside.width())) {
        int left = inside.left() + (m_alignment & Qt::AlignHCenter ? std::max(0, inside.width() - line.width) / 2 : 0);
        for (int index = line.first; index < line.end; ++index) {
            if (itemAt(index)->isEmpty()) continue;
            // An item wider than the layout is narrowed to it, so that it doesn't reach beyond the
            // margins.
            const int width = std::min(itemAt(index)->sizeHint().width(), inside.width());
            itemAt(index)->setGeometry(QStyle::visualRect(direction, inside, QRect(left, top, width, line.height)));
            left += width + spacing();
        }
        top += line.height + spacing();
    }
}

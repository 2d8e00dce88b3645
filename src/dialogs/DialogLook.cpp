/*
 * Paints the title strip as a fade from top to bottom, hands a form style's row colours to a grid,
 * and turns a reading direction into an alignment.
 */
#include "dialogs/DialogLook.h"

#include "toolkit/table/GridTable.h"

#include <QPainter>

void drawHeadStrip(QPainter& painter, const QRect& strip, const FormStyleLook& look) {
    QLinearGradient fade(strip.topLeft(), strip.bottomLeft());
    fade.setColorAt(0, look.stripTop);
    fade.setColorAt(1, look.stripBottom);
    painter.fillRect(strip, fade);
    painter.setPen(look.titleText);
}

void colourRows(GridTable& table, const FormStyleColors& colours) {
    table.AColor = colours[2];
    table.BColor = colours[3];
    table.HighColor = colours[4];
}

int leadingEdge(Qt::LayoutDirection direction) {
    return Qt::AlignAbsolute | Qt::AlignVCenter | (direction == Qt::RightToLeft ? Qt::AlignRight : Qt::AlignLeft);
}

// The trailing side is the leading side of the opposite direction: left for right-to-left text.
int trailingEdge(Qt::LayoutDirection direction) {
    return leadingEdge(direction == Qt::RightToLeft ? Qt::LeftToRight : Qt::RightToLeft);
}

/*
 * Paints an icon, a sentence and a line of help as one centred block, on any painter or, through
 * the widget, over its whole area.
 */
#include "toolkit/grids/EmptyNote.h"

#include "toolkit/grids/CellPainter.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Theme.h"

#include <QPainter>

void drawEmptyNote(QPainter& painter, const QRect& area, const QString& sentence, const QString& help) {
    // The block reaches from 58 above the middle to 36 below it: the icon ends at -26, the
    // sentence fills -16 to 8, and the help starts at 12.
    const int middle = area.center().y();
    drawIcon(&painter, QStringLiteral("inbox"), QRect(area.center().x() - 16, middle - 58, 32, 32), theme().text2);
    const auto write = [&](const QString& text, const QFont& font, const QColor& colour, int top) {
        painter.setFont(font);
        painter.setPen(colour);
        painter.setLayoutDirection(readingDirection(text));
        painter.drawText(QRect(area.left(), top, area.width(), 24), Qt::AlignCenter, text);
    };
    write(sentence, textFont(11, true), theme().text, middle - 16);
    write(help, textFont(9), theme().text2, middle + 12);
}

void EmptyNote::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    drawEmptyNote(painter, rect(), m_sentence, m_help);
}

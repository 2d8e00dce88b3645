/*
 * Draws flat buttons in the colours of the theme and sets them out in lines of equal tiles.
 * TouchBoard owns its buttons and computes each place from the button's index and the board's
 * width alone, so a resize places all of them anew. The board's minimum height follows the last
 * tile, which lets a surrounding layout or scroll area see how much room the lines need.
 */
#include "forms/document/goods/TouchButtons.h"

#include "toolkit/look/Fonts.h"
#include "toolkit/look/Theme.h"

#include <QPainter>
#include <QStyle>

TouchButton::TouchButton(const QString& text, QWidget* parent) : QAbstractButton(parent) {
    setText(text);
    setShortcut({});  // an "&" in an item's name makes no shortcut
    setFocusPolicy(Qt::NoFocus);
    setAttribute(Qt::WA_Hover);
}

void TouchButton::paintEvent(QPaintEvent*) {
    const Theme& look = theme();
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(isChecked() ? look.accent : look.edge);
    const QColor resting = isCheckable() ? look.alt : look.surface;
    // The first state that holds wins: checked, pressed, under the mouse, at rest. WA_Hover brings
    // the repaint when the mouse enters or leaves.
    painter.setBrush(isChecked() ? look.accent : isDown() ? look.press : underMouse() ? look.hover : resting);
    // Half a pixel inwards, the thin outline lies within the widget and stays sharp.
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), Measure::floatRadius, Measure::floatRadius);

    QRect words = rect().adjusted(tileGap, 2, -tileGap, -2);
    if (!icon().isNull()) {
        // Leaves two lines of text under the icon.
        const int below = words.bottom() - 2 * fontMetrics().height();
        icon().paint(&painter, QRect(QPoint(words.left(), tileGap), QPoint(words.right(), below)));
        words.setTop(below);
    }
    painter.setPen(isChecked() ? look.accentText : look.text);
    painter.drawText(words, Qt::AlignCenter, wrapped(text(), painter.font(), words.width()));
}

TouchBoard::TouchBoard(QSize tileSize, QWidget* parent) : QWidget(parent), m_tileSize(tileSize) {}

TouchButton* TouchBoard::add(const QString& text) {
    m_tiles << new TouchButton(text, this);
    place(m_tiles.size() - 1);
    if (isVisible()) setMinimumHeight(m_tiles.last()->geometry().bottom() + 1);  // a hidden board has no width yet
    m_tiles.last()->show();
    return m_tiles.last();
}

void TouchBoard::clear() {
    // The list is emptied before the buttons are deleted, so it never holds dangling pointers.
    qDeleteAll(std::exchange(m_tiles, {}));
    setMinimumHeight(0);
}

void TouchBoard::resizeEvent(QResizeEvent*) {
    for (qsizetype index = 0; index < m_tiles.size(); ++index) place(index);
    if (!m_tiles.isEmpty()) setMinimumHeight(m_tiles.last()->geometry().bottom() + 1);
}

// Tiles grow evenly, so that a full line has the width of the board.
void TouchBoard::place(qsizetype index) {
    // The last tile needs no gap after it, hence the added one. Tiles of 96 on a width of 330 give
    // 336 / 102 = 3 in a line, a pitch of 112 and tiles of 106. At least 1, or a narrow board
    // would divide by 0.
    const int inLine = std::max(1, (width() + tileGap) / (m_tileSize.width() + tileGap));
    const int pitch = (width() + tileGap) / inLine;
    const QRect tile(int(index % inLine) * pitch, int(index / inLine) * (m_tileSize.height() + tileGap),
                     pitch - tileGap, m_tileSize.height());
    // Mirrors the place where the layout runs from right to left.
    m_tiles[index]->setGeometry(QStyle::visualRect(layoutDirection(), rect(), tile));
}

// What stands on buttons, menus and tabs: icon first in reading direction, then the text, the key name last.
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"

#include <QPainter>
#include <QStyleOption>

namespace {

// pixelMetric gives the same 16 px for small icons and button icons; change them together.
constexpr int iconSize = 16;

// Places pieces one after the other in reading direction.
class Line {
public:
    Line(const QRect& whole, Qt::LayoutDirection direction, int start)
        : m_whole(whole), m_direction(direction), m_next(whole.left() + start) {}

    // Counts from the left and mirrors the finished place within the whole. In a whole of 100 px
    // with start 10, a piece of 16 lies at 10 to 25, or at 74 to 89 when read from the right. The
    // gap is left behind the piece, before the next one.
    QRect take(int width, int gap = 0) {
        const QRect place(m_next, m_whole.top(), width, m_whole.height());
        m_next += width + gap;
        return QStyle::visualRect(m_direction, m_whole, place);
    }

private:
    QRect m_whole;
    Qt::LayoutDirection m_direction;
    int m_next;
};

void drawPlainText(QPainter* painter, const QRect& place, const QString& text, const QColor& colour,
                   int alignment = Qt::AlignCenter) {
    painter->setPen(colour);
    // The mnemonic sign "&" is left out here and in widthOf alike; with different flags the
    // measured width wouldn't fit the drawn text.
    painter->drawText(place, alignment | Qt::AlignVCenter | Qt::TextSingleLine | Qt::TextHideMnemonic, text);
}

void drawKeyName(QPainter* painter, const QRect& place, const QString& key, const QColor& colour) {
    painter->save();
    painter->setFont(latinFont(8.5));
    // In a window read from the right a name such as "Ctrl+F" could otherwise have its parts
    // reordered. The caller's font and direction come back with restore.
    painter->setLayoutDirection(Qt::LeftToRight);
    drawPlainText(painter, place, key, colour);
    painter->restore();
}

int widthOf(const QFont& font, const QString& text) {
    return QFontMetrics(font).size(Qt::TextHideMnemonic | Qt::TextSingleLine, text).width();
}

}  // namespace

void LookStyle::drawItemText(QPainter* painter, const QRect& place, int flags, const QPalette& palette, bool enabled,
                             const QString& text, QPalette::ColorRole role) const {
    const bool wraps = flags & Qt::TextWordWrap;
    // The lines are already broken by wrapped(), so the flag is taken out; with it Qt would wrap a
    // second time and count the blanks at the line ends again.
    QProxyStyle::drawItemText(painter, place, flags & ~Qt::TextWordWrap, palette, enabled,
                              wraps ? wrapped(text, painter->font(), place.width()) : text, role);
}

void LookStyle::drawButtonLabel(const QStyleOptionButton& option, QPainter* painter, const QWidget* widget) const {
    const Theme& colours = theme();
    const bool enabled = option.state & State_Enabled;
    // A disabled button isn't drawn as filled, even if it is the first action of its dialog.
    const bool filled = enabled && isFilled(widget);
    const QColor colour = filled ? colours.accentText : enabled ? colours.text : colours.text3;
    const QString key = keyNameOf(widget);

    const int iconWidth = option.icon.isNull() ? 0 : iconSize;
    const int textWidth = widthOf(painter->font(), option.text);
    const int keyWidth = key.isEmpty() ? 0 : widthOf(latinFont(8.5), key);
    // A gap exists just between two pieces that are both there, so a button with nothing but an
    // icon has it exactly in the middle.
    const int iconGap = iconWidth && textWidth ? 8 : 0, keyGap = keyWidth ? 10 : 0;
    const int whole = iconWidth + iconGap + textWidth + keyGap + keyWidth;

    painter->save();
    painter->setLayoutDirection(option.direction);
    // Icon 16, gap 8, text 40, gap 10 and key 20 make 94; in a button of 120 px they start at 13.
    // If the pieces are wider than the button they start at its edge, and the end runs over
    // instead of the icon.
    Line line(option.rect, option.direction, std::max(0, (option.rect.width() - whole) / 2));
    if (iconWidth) {
        const QRect place = line.take(iconSize, iconGap);
        const QString name = option.icon.name();
        // An icon without a name isn't one of our outlines and is painted as it is. A named one is
        // drawn anew, because its engine knows the theme's usual colours but not the one that
        // shows on a filled button.
        if (name.isEmpty())
            option.icon.paint(painter, place);
        else
            drawIcon(painter, name, QRect(place.left(), place.center().y() - iconSize / 2 + 1, iconSize, iconSize),
                     filled ? colour : colours.text2);
    }
    drawPlainText(painter, line.take(textWidth, keyGap), option.text, colour);
    if (keyWidth) drawKeyName(painter, line.take(keyWidth), key, filled ? colour : colours.text3);
    painter->restore();
}

void LookStyle::drawHotKeyLabel(const QStyleOptionButton& option, QPainter* painter) const {
    const Theme& colours = theme();
    // "F5 Read again" gives the key "F5" and the caption "Read again": the first blank parts them.
    // sizeFromContents takes the key from the text in the same way.
    const QString key = option.text.section(QLatin1Char(' '), 0, 0), caption = option.text.section(QLatin1Char(' '), 1);
    // The 6 px are the cap's room beside the key, 3 on each side.
    const int capWidth = widthOf(latinFont(8.5), key) + 6;
    painter->save();
    painter->setLayoutDirection(option.direction);
    Line line(option.rect, option.direction, 2);
    const QRect cap = line.take(capWidth, 4);
    drawBox(painter, QRect(cap.left(), cap.center().y() - 7, cap.width(), 16), colours.surface, colours.edge, 1, 3);
    drawKeyName(painter, cap.adjusted(0, 1, 0, 1), key, colours.text2);
    drawPlainText(painter, line.take(widthOf(painter->font(), caption)), caption,
                  option.state & State_Enabled ? colours.text : colours.text3);
    painter->restore();
}

void LookStyle::drawMenuItem(const QStyleOptionMenuItem& option, QPainter* painter) const {
    const Theme& colours = theme();
    const QRect rect = option.rect;
    // Fills the whole entry first, since a separator covers just one line of it and an unselected
    // entry has no ground of its own.
    painter->fillRect(rect, colours.surface);
    if (option.menuItemType == QStyleOptionMenuItem::Separator) {
        painter->fillRect(rect.left() + 8, rect.center().y(), rect.width() - 16, 1, colours.line);
        return;
    }
    const bool enabled = option.state & State_Enabled;
    if (option.state & State_Selected && enabled) {
        drawBox(painter, rect, colours.soft, {});
        // Stated for reading from the left; visualRect moves the bar to the right edge in a
        // Persian window.
        const QRect bar(rect.left(), rect.top() + 7, 3, rect.height() - 14);
        painter->fillRect(visualRect(option.direction, rect, bar), colours.accent);
    }
    // LookStyle::drawControl has put the stored colour of the entry into this palette role before.
    const QColor colour = enabled ? option.palette.color(QPalette::Text) : colours.text3;
    painter->save();
    painter->setFont(option.font);
    painter->setLayoutDirection(option.direction);
    Line line(rect, option.direction, 10);
    const QRect mark = line.take(iconSize, 10);
    const QRect iconPlace(mark.left(), rect.center().y() - iconSize / 2 + 1, iconSize, iconSize);
    // A tick takes the place of the icon, so a checked entry doesn't show its icon.
    if (option.checkType != QStyleOptionMenuItem::NotCheckable && option.checked)
        drawTick(painter, iconPlace, colours.accent);
    else if (!option.icon.isNull())
        option.icon.paint(painter, iconPlace, Qt::AlignCenter, enabled ? QIcon::Normal : QIcon::Disabled);

    // AlignAbsolute keeps the side chosen here. Without it the painter, whose direction is set
    // above, would mirror the side once more.
    const int forward = option.direction == Qt::RightToLeft ? Qt::AlignRight : Qt::AlignLeft;
    // The 36 px are those already used, 10 + 16 + 10, and 12 stay free at the end: an entry of 320
    // px has 272 for its text. The strip isn't shortened for the key, which finds room through the
    // width added in sizeFromContents.
    const QRect textPlace = line.take(rect.width() - 36 - 12);
    drawPlainText(painter, textPlace, option.text.section(QLatin1Char('\t'), 0, 0), colour,
                  forward | Qt::AlignAbsolute);
    // Qt puts the shortcut behind a tab in the entry's text. "Ctrl+PgDown" becomes "Ctrl+PgDn".
    const QString key =
        option.text.section(QLatin1Char('\t'), 1).replace(QLatin1String("PgDown"), QLatin1String("PgDn"));
    const QRect end = visualRect(option.direction, rect, QRect(rect.right() - 26, rect.top(), 16, rect.height()));
    // The chevron stands where the key would, so an entry with a submenu shows no key.
    if (option.menuItemType == QStyleOptionMenuItem::SubMenu)
        drawChevron(painter, end, option.direction == Qt::RightToLeft ? Qt::LeftArrow : Qt::RightArrow, colours.text2);
    else if (!key.isEmpty()) {
        const int width = widthOf(latinFont(8.5), key);
        drawKeyName(
            painter,
            visualRect(option.direction, rect, QRect(rect.right() - 12 - width, rect.top(), width, rect.height())), key,
            colours.text3);
    }
    painter->restore();
}

void LookStyle::drawTabShape(const QStyleOptionTab& option, QPainter* painter) const {
    const Theme& colours = theme();
    const QRect rect = option.rect;
    if (option.state & State_MouseOver && !(option.state & State_Selected))
        drawBox(painter, rect.adjusted(2, 2, -2, -4), colours.hover, {});
    // The chosen page is marked by a bar of 3 px at the bottom and not by a fill, and the hover
    // fill is left out for it.
    if (option.state & State_Selected)
        drawBox(painter, QRect(rect.left() + 10, rect.bottom() - 3, rect.width() - 20, 3), colours.accent, {}, 1, 1.5);
    if (option.state & State_HasFocus) drawFocusRing(painter, rect.adjusted(1, 1, -1, -1));
}

void LookStyle::drawTabLabel(const QStyleOptionTab& option, QPainter* painter, const QWidget* widget) const {
    QStyleOptionTab plain(option);
    // drawTabShape has already drawn the ring; with this state the base style would draw a second
    // one around the text.
    plain.state &= ~State_HasFocus;
    painter->save();
    QFont font = painter->font();
    // Bold text is wider. sizeFromContents reserves its width for each tab, so nothing is cut or
    // moved here.
    font.setBold(option.state & State_Selected);
    painter->setFont(font);
    plain.palette.setColor(QPalette::WindowText, option.state & State_Selected ? theme().text : theme().text2);
    QProxyStyle::drawControl(CE_TabBarTabLabel, &plain, painter, widget);
    painter->restore();
}

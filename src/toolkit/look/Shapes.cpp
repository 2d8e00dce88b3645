// Shapes stand on half pixels, so one-pixel lines stay sharp although corners are smoothed.
#include "toolkit/look/Shapes.h"

#include "toolkit/look/Theme.h"

#include <QPainter>

// An invalid fill or border colour leaves that part out. The border lies wholly inside rect, so
// boxes of different border widths cover the same area.
void drawBox(QPainter* painter, const QRect& rect, const QColor& fill, const QColor& border, int width, double radius) {
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setBrush(fill.isValid() ? QBrush(fill) : Qt::NoBrush);
    painter->setPen(border.isValid() ? QPen(border, width) : Qt::NoPen);
    // The pen is centred on its path, so the path moves in by half the width and its radius
    // shrinks as much: width 2 and radius 4 give a path 1 pixel in with radius 3, whose outer
    // curve is again 4.
    const double inset = border.isValid() ? width / 2.0 : 0;
    painter->drawRoundedRect(QRectF(rect).adjusted(inset, inset, -inset, -inset), radius - inset, radius - inset);
    painter->restore();
}

// Draws a whole outline clipped to the lowest pixel row, so that the edge follows the rounded
// corners. It relies on drawBox's default width and radius, and intersecting keeps the clip that
// the caller had set.
void drawBottomEdge(QPainter* painter, const QRect& rect, const QColor& colour) {
    painter->save();
    painter->setClipRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), Qt::IntersectClip);
    drawBox(painter, rect, {}, colour);
    painter->restore();
}

// The normal fill counts only in the Normal state; the others bring their own colours or, when
// read-only, draw nothing.
void drawEditorBox(QPainter* painter, const QRect& rect, EditorState state, const QColor& normalFill) {
    const Theme& colours = theme();
    switch (state) {
        case EditorState::Focused:
            return drawBox(painter, rect, colours.entry, colours.accent, 2);
        case EditorState::Refused:
            return drawBox(painter, rect, colours.dangerFill, colours.danger, 2);
        case EditorState::ReadOnly:  // text to read, no box to fill
            return;
        case EditorState::Disabled:
            return drawBox(painter, rect, colours.alt, colours.line);
        case EditorState::Normal:
            break;
    }
    drawBox(painter, rect, normalFill.isValid() ? normalFill : colours.surface, colours.edge);
    drawBottomEdge(painter, rect, colours.foot);
}

void drawButtonBox(QPainter* painter, const QRect& rect, ButtonState state, bool firstAction, bool focused) {
    const Theme& colours = theme();
    // Disabled comes first: such a button shows neither the accent fill nor the focus.
    if (state == ButtonState::Disabled) return drawBox(painter, rect, colours.alt, colours.line);
    if (firstAction) {
        const QColor fill = state == ButtonState::Pressed ? colours.accent.darker(125)
                            : state == ButtonState::Hover ? colours.accent.darker(110)
                                                          : colours.accent;
        drawBox(painter, rect, fill, {});
        // An accent border would vanish on the accent fill, so the focus is a thin line in the
        // text colour, two pixels further in.
        if (focused) drawBox(painter, rect.adjusted(2, 2, -2, -2), {}, colours.accentText, 1, 3);
        return;
    }
    const QColor fill = state == ButtonState::Pressed ? colours.press
                        : state == ButtonState::Hover ? colours.hover
                                                      : colours.surface;
    drawBox(painter, rect, fill, focused ? colours.accent : colours.edge, focused ? 2 : 1);
    // The foot line would paint over the lower part of the focus border.
    if (!focused) drawBottomEdge(painter, rect, colours.foot);
}

void drawFocusRing(QPainter* painter, const QRect& rect) {
    drawBox(painter, rect, {}, theme().accent, 2);
}

void drawChevron(QPainter* painter, const QRect& place, Qt::ArrowType direction, const QColor& colour) {
    // Taken as QRectF because QRect rounds its centre: 16 pixels from 0 have their middle at 8,
    // not 7.
    const QPointF middle = QRectF(place).center();
    constexpr double wide = 4, deep = 2;
    QPolygonF line;
    switch (direction) {
        case Qt::UpArrow:
            line << QPointF(-wide, deep) << QPointF(0, -deep) << QPointF(wide, deep);
            break;
        case Qt::LeftArrow:
            line << QPointF(deep, -wide) << QPointF(-deep, 0) << QPointF(deep, wide);
            break;
        case Qt::RightArrow:
            line << QPointF(-deep, -wide) << QPointF(deep, 0) << QPointF(-deep, wide);
            break;
        // Down, and whatever else is passed, such as NoArrow.
        default:
            line << QPointF(-wide, -deep) << QPointF(0, deep) << QPointF(wide, -deep);
            break;
    }
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(QPen(colour, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter->drawPolyline(line.translated(middle));
    painter->restore();
}

void drawTick(QPainter* painter, const QRect& box, const QColor& colour) {
    const QRectF area(box);
    // Turns fractions of the box into points, so the tick grows with it: 0.25 and 0.53 in a box of
    // 16 pixels are 4 and 8.48 from its corner.
    const auto at = [&](double x, double y) {
        return QPointF(area.left() + x * area.width(), area.top() + y * area.height());
    };
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(QPen(colour, 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter->drawPolyline(QPolygonF() << at(0.25, 0.53) << at(0.43, 0.70) << at(0.76, 0.32));
    painter->restore();
}

void drawCheckBox(QPainter* painter, const QRect& box, bool checked, bool enabled) {
    const Theme& colours = theme();
    if (!checked)
        return drawBox(painter, box, enabled ? colours.surface : colours.alt, enabled ? colours.foot : colours.edge, 1,
                       3.5);
    // Without a border there is no inset, so the fill reaches the edge of the box and covers the
    // same area as the unchecked outline.
    drawBox(painter, box, enabled ? colours.accent : colours.foot, {}, 1, 3.5);
    drawTick(painter, box, enabled ? colours.accentText : colours.surface);
}

// The few shapes that every control is made of: editor box, button box, focus ring, arrow, tick.
#pragma once

#include <QColor>
#include <QRect>

class QPainter;

// Only one state is drawn, so the caller decides which wins, for instance when a refused editor
// has the focus.
enum class EditorState { Normal, Focused, Refused, ReadOnly, Disabled };
enum class ButtonState { Normal, Hover, Pressed, Disabled };

void drawBox(QPainter* painter, const QRect& rect, const QColor& fill, const QColor& border, int width = 1,
             double radius = 4);
// Goes over a box already drawn in the same rect with the default radius.
void drawBottomEdge(QPainter* painter, const QRect& rect, const QColor& colour);
void drawEditorBox(QPainter* painter, const QRect& rect, EditorState state, const QColor& normalFill = {});
// Focus is apart from the state because a focused button can also be hovered or pressed.
void drawButtonBox(QPainter* painter, const QRect& rect, ButtonState state, bool firstAction, bool focused);
void drawFocusRing(QPainter* painter, const QRect& rect);
void drawChevron(QPainter* painter, const QRect& place, Qt::ArrowType direction, const QColor& colour);
void drawTick(QPainter* painter, const QRect& box, const QColor& colour);
void drawCheckBox(QPainter* painter, const QRect& box, bool checked, bool enabled);

// The title strip of fixed dialogs, in the colours of a form style.
#pragma once

#include "toolkit/look/StoredColors.h"

#include <QRect>

class QPainter;

// Fills the strip and leaves the pen in the title's colour.
void drawHeadStrip(QPainter& painter, const QRect& strip, const FormStyleLook& look = formStyleLook(2));
int leadingEdge(Qt::LayoutDirection direction);  // alignment of the reading side, not mirrored again
int trailingEdge(Qt::LayoutDirection direction);

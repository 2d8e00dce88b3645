// What fixed dialogs share: the title strip and the row colours of a form style, and the two sides of a line of text.
#pragma once

#include "toolkit/look/StoredColors.h"

#include <QRect>

class GridTable;
class QPainter;

// Fills the strip and leaves the pen in the title's colour.
void drawHeadStrip(QPainter& painter, const QRect& strip, const FormStyleLook& look = formStyleLook(2));
void colourRows(GridTable& table, const FormStyleColors& colours = GetFormStyleColors(2));
int leadingEdge(Qt::LayoutDirection direction);  // alignment of the reading side, not mirrored again
int trailingEdge(Qt::LayoutDirection direction);

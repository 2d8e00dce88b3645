/*
 * Paints the rounded box with a thin edge that fills the widget, in the theme's colours.
 */
#include "shell/window/Plate.h"

#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"

#include <QPainter>

void Plate::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    drawBox(&painter, rect(), theme().surface, theme().edge, 1, Measure::floatRadius);
}

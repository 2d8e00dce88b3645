// Figures that are too long for their place get smaller: cut ones would read as another amount.
#pragma once

#include <QFont>
#include <QFontMetricsF>

inline void shrinkToFit(QFont& font, const QString& figures, int room) {
    constexpr double smallestPoints = 7;
    while (font.pointSizeF() > smallestPoints && QFontMetricsF(font).horizontalAdvance(figures) > room)
        font.setPointSizeF(font.pointSizeF() - 0.25);
}

// Figures that are too long for their place get smaller: cut ones would read as another amount.
#pragma once

#include <QFont>
#include <QFontMetricsF>

#include <algorithm>

// False where even the smallest ones are too long.
inline bool shrinkToFit(QFont& font, const QString& figures, int room) {
    constexpr double smallestPoints = 7, widest = 1.25;  // of a figure, against 0
    const auto isFigure = [](QChar letter) { return letter >= u',' && letter <= u'9'; };
    // Measuring the whole takes as long as painting it, and most are far shorter than their place.
    if (figures.size() * widest * QFontMetricsF(font).horizontalAdvance(u'0') <= room &&
        std::all_of(figures.begin(), figures.end(), isFigure))
        return true;
    while (QFontMetricsF(font).horizontalAdvance(figures) > room) {
        if (font.pointSizeF() <= smallestPoints) return false;
        font.setPointSizeF(font.pointSizeF() - 0.25);
    }
    return true;
}

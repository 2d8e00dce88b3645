// Colours of definitions, scripts and files are data: they keep their stored values everywhere and are translated
// here while painting, so the same grid reads well in light and dark.
#pragma once

#include "toolkit/table/ZyColumn.h"

#include <QColor>

#include <array>

// Stored colours that a form style gives a window: title strip from top to bottom, odd and even rows, selected row,
// title text.
using FormStyleColors = std::array<TColor, 6>;
FormStyleColors GetFormStyleColors(int style);

// Colours of a form style as they are painted. A window that only knows its stored colours finds the form style by
// these colours.
struct FormStyleLook {
    QColor stripTop, stripBottom, row, alternateRow, selectedRow, titleText;
};
FormStyleLook formStyleLook(int style);
FormStyleLook formStyleLook(const FormStyleColors& stored);

QColor storedColor(TColor colour);  // as it is, without translation
QColor rowBarColor(TColor stored);  // the bar beside a coloured row: its hue, strong enough to stand out

// White, black and "none" of a fill mean that there is no colour: the answer is invalid.
QColor fillColor(TColor stored);
QColor alternateRowColor(TColor stored);  // BColor of a grid
QColor selectedRowColor(TColor stored);   // HighColor of a grid
// The two colours of a panel's gradient; a form style's pair is its title strip.
std::pair<QColor, QColor> gradientColors(TColor one, TColor two);
// Black is the theme's text; any other hue is moved until it reads well on its fill.
QColor textColor(TColor stored, const QColor& fill);
QColor zeroColor(const QColor& fill);  // fainter than other figures, where that reads well

double contrast(const QColor& one, const QColor& other);  // 1 to 21

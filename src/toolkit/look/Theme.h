// All colours and measures of the program, in a light and a dark version; no other file names a colour. installLook()
// gives each plain widget its font, palette and style: call it once, after making the QApplication.
#pragma once

#include <QColor>

struct Theme {
    bool dark;
    QColor canvas, surface, alt;  // windows and bars; editors, grids, menus; titles, footers, read-only
    QColor line, edge, foot;      // grid lines; borders; the bottom edge of editors and buttons
    QColor text, text2, text3;    // data; labels, titles, icons; hints, zeros, disabled
    QColor accent, accentText;    // where the keyboard is
    QColor entry;                 // the one place where typing goes
    QColor soft, hover, press;    // menu choice; mouse over; pressed
    QColor danger, dangerFill, warn, warnFill, ok, okFill;
};

const Theme& theme();

// Dark follows the desktop: its window colour is read before ours is set.
void installLook();
void useTheme(bool dark);

namespace Measure {
inline constexpr int titleStrip = 36, toolBar = 34, columnGroups = 21, columnTitles = 26, row = 24, tallRow = 32,
                     footer = 27, hotKeys = 35, statusBar = 24, cellMargin = 7, radius = 4, floatRadius = 6;
}

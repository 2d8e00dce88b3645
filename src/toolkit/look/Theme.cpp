// The two colour tables, and the palette that gives them to plain widgets.
#include "toolkit/look/Theme.h"

#include "toolkit/look/Fonts.h"
#include "toolkit/look/LookStyle.h"

#include <QApplication>
#include <QPalette>
#include <QToolTip>

namespace {

// The values fill the fields of Theme by position: the dark flag first, then the colours in the
// order of their declaration, so #FFF8D6, the twelfth colour, is entry. A field added or moved in
// Theme needs the same change at the same place in both tables.
const Theme light{false,     "#F1F4F6", "#FFFFFF", "#E8EBEF", "#DCE0E5", "#C2C8CF", "#77818C", "#1A222B",
                  "#4A545F", "#606A74", "#2266A4", "#FFFFFF", "#FFF8D6", "#E5F2FF", "#E0E5EA", "#D2D8DF",
                  "#B3261E", "#FDECEA", "#7A5200", "#FFF1D6", "#1E7245", "#E6F5E9"};
const Theme dark{true,      "#151A1F", "#1D2228", "#262C32", "#31373E", "#464E57", "#86909B", "#E5E8EC",
                 "#B6BDC5", "#9EA6AF", "#76B3F1", "#0C1A28", "#3A3721", "#263646", "#2C333B", "#363E47",
                 "#F8A4A1", "#442D2C", "#E6BC62", "#3D3118", "#86CFA0", "#26392B"};

// Points to one of the two tables and is never null, so theme() has an answer before installLook()
// has run.
const Theme* current = &light;

QPalette paletteOf(const Theme& colours) {
    QPalette palette;
    // Active and Inactive get the same colour, so a selection keeps its look when its window loses
    // the keyboard.
    const auto set = [&](QPalette::ColorRole role, const QColor& colour, const QColor& disabled) {
        palette.setColor(QPalette::Active, role, colour);
        palette.setColor(QPalette::Inactive, role, colour);
        palette.setColor(QPalette::Disabled, role, disabled);
    };
    set(QPalette::Window, colours.canvas, colours.canvas);
    set(QPalette::Base, colours.surface, colours.alt);
    set(QPalette::AlternateBase, colours.alt, colours.alt);
    set(QPalette::Button, colours.surface, colours.alt);
    set(QPalette::WindowText, colours.text, colours.text3);
    set(QPalette::Text, colours.text, colours.text3);
    set(QPalette::ButtonText, colours.text, colours.text3);
    set(QPalette::PlaceholderText, colours.text3, colours.text3);
    set(QPalette::ToolTipBase, colours.surface, colours.surface);
    set(QPalette::ToolTipText, colours.text, colours.text);
    set(QPalette::Highlight, colours.accent, colours.press);
    set(QPalette::HighlightedText, colours.accentText, colours.text3);
    set(QPalette::Link, colours.accent, colours.text3);
    set(QPalette::LinkVisited, colours.accent, colours.text3);
    set(QPalette::BrightText, colours.danger, colours.danger);
    set(QPalette::Light, colours.surface, colours.surface);
    set(QPalette::Midlight, colours.line, colours.line);
    set(QPalette::Mid, colours.edge, colours.edge);
    set(QPalette::Dark, colours.foot, colours.foot);
    set(QPalette::Shadow, colours.foot, colours.foot);
    return palette;
}

}  // namespace

// The reference is to the table in use at the time of the call. Code that keeps it across
// useTheme() goes on reading the former colours.
const Theme& theme() {
    return *current;
}

void useTheme(bool isDark) {
    // Switched before the palettes are set, so that widgets which react to the new palette already
    // find its colours in theme().
    current = isDark ? &dark : &light;
    const QPalette palette = paletteOf(*current);
    QApplication::setPalette(palette);
    QToolTip::setPalette(palette);
}

void installLook() {
    // Lightness runs from 0 to 255: a window of #F1F4F6 has 243 and counts as light, one of
    // #151A1F has 26 and counts as dark. It has to be read first, since useTheme() replaces this
    // palette.
    const bool darkDesktop = QApplication::palette().color(QPalette::Window).lightness() < 128;
    QApplication::setStyle(new LookStyle);  // the application owns it
    QApplication::setFont(textFont());
    QToolTip::setFont(textFont());
    useTheme(darkDesktop);
}

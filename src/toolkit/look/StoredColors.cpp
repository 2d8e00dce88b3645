// Form styles and the translation of stored colours.
#include "toolkit/look/StoredColors.h"

#include "toolkit/look/Theme.h"

#include <QRgb>

#include <cmath>

namespace {

// Three parallel lists indexed by Role. Stored numbers have red in the lowest byte, the strings
// have it first: 0xFEB4B4 is a light blue.
struct FormStyle {
    FormStyleColors stored;
    std::array<const char*, 6> light, dark;
};

constexpr int otherStyle = 6;
constexpr double legible = 4.5;

// Style number n stands at index n - 1. The lookups below compare stored numbers exactly, so
// changing one in the first lists cuts off the data that holds it.
const std::array<FormStyle, 7> styles{{
    {{0xFFFFFF, 0xB6B6B6, 0xFFFFFF, 0xF2F2F2, 0xB6B6B6, 0xFFFFFF},
     {"#EFF0F2", "#E4E6E9", "#FFFFFF", "#F9F9FA", "#DBDEE3", "#3A3D43"},
     {"#333436", "#2B2D2F", "#1D2228", "#252526", "#45484C", "#DCDEE2"}},
    {{0xFFFFFF, 0xFEB4B4, 0xFFFFFF, 0xFFE8E8, 0xFEB4B4, 0xFFFFFF},
     {"#E5F2FF", "#D5E9FE", "#FFFFFF", "#F5FAFE", "#C6E1FE", "#133F68"},
     {"#263646", "#1F2E3E", "#1D2228", "#21262B", "#2E4A67", "#C8E1FB"}},
    {{0xFFFFFF, 0xA0AEFC, 0xFFFFFF, 0xECECFF, 0xA0AEFC, 0xFFFFFF},
     {"#FFEBE9", "#FEDDDB", "#FFFFFF", "#FFF7F7", "#FFD1CF", "#622828"},
     {"#442D2C", "#3C2625", "#1D2228", "#2B2323", "#643A39", "#FBD3D1"}},
    {{0xFFFFFF, 0xB3FD58, 0xFFFFFF, 0xECFFEC, 0xB3FD26, 0xFFFFFF},
     {"#E6F5E9", "#D5EEDB", "#FFFFFF", "#F5FBF6", "#C2EACB", "#0E4926"},
     {"#26392B", "#1F3224", "#1D2228", "#212722", "#2D5137", "#C9E7D0"}},
    {{0xFFFFFF, 0x80ECFF, 0xFFFFFF, 0xEAFCFF, 0x80ECFF, 0xFFFFFF},
     {"#F8F0DC", "#F3E5C5", "#FFFFFF", "#FCF9F2", "#F2DCA7", "#4D3A00"},
     {"#3D3318", "#362B11", "#1D2228", "#28251D", "#58450D", "#EEDDB4"}},
    {{0xFFFFFF, 0xFFA4FF, 0xFFFFFF, 0xFFECFF, 0xFFA4FF, 0xFFFFFF},
     {"#FAEBF6", "#F6DEF0", "#FFFFFF", "#FDF7FB", "#F7D0ED", "#572A4F"},
     {"#402D3B", "#382634", "#1D2228", "#292328", "#5C3B55", "#F2D3EA"}},
    // Colours for every other style number. The fourth is the system's number for the colour of tool tips.
    {{0xFFFFFF, 0x4080FF, 0xFFFFFF, int(0xFF000018u), 0x88C4FF, 0xFFFFFF},
     {"#FDEDE1", "#FBE0CD", "#FFFFFF", "#FEF8F3", "#FED5B7", "#5E2F00"},
     {"#432F20", "#3B2819", "#1D2228", "#2A241F", "#623E21", "#F8D7BE"}},
}};

// The order is that of the columns above; unscoped, so that a role serves as an index.
enum Role { StripTop, StripBottom, Row, AlternateRow, SelectedRow, TitleText };

// 3 gives index 2; 0, 7 or a negative number gives the last entry.
int styleIndex(int style) {
    return style >= 1 && style <= 6 ? style - 1 : otherStyle;
}

QColor shown(const FormStyle& style, Role role) {
    return QColor(QLatin1String((theme().dark ? style.dark : style.light)[role]));
}

const FormStyle* styleWith(TColor stored, Role role) {
    for (const FormStyle& style : styles)
        if (style.stored[role] == stored) return &style;
    return nullptr;
}

// Black counts as none too, so a stored 0 never becomes a dark fill.
bool isNone(TColor colour) {
    return colour == 0 || colour == 0xFFFFFF || (colour & 0xFF000000) != 0;  // system colours count as none
}

// Keeps the hue but sets the lightness and caps the saturation: with a cap of 0.65, 0.9 becomes
// 0.65 and 0.5 stays. Below 0.08 it drops to 0, so that near-greys get no tint. Greys report hue
// -1, hence the lower bound.
QColor sameHue(const QColor& colour, double mostSaturation, double lightness) {
    const double hue = std::max(0.0, double(colour.hslHueF()));
    const double saturation =
        colour.hslSaturationF() < 0.08 ? 0 : std::min(double(colour.hslSaturationF()), mostSaturation);
    return QColor::fromHslF(float(hue), float(saturation), float(lightness)).toRgb();
}

// Relative luminance from 0 for black to 1 for white, the basis of contrast().
double luminance(const QColor& colour) {
    const auto linear = [](double part) {
        return part <= 0.03928 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(colour.redF()) + 0.7152 * linear(colour.greenF()) + 0.0722 * linear(colour.blueF());
}

}  // namespace

FormStyleColors GetFormStyleColors(int style) {
    return styles[styleIndex(style)].stored;
}

FormStyleLook formStyleLook(int style) {
    const FormStyle& entry = styles[styleIndex(style)];
    return {shown(entry, StripTop),     shown(entry, StripBottom), shown(entry, Row),
            shown(entry, AlternateRow), shown(entry, SelectedRow), shown(entry, TitleText)};
}

// The lower strip colour alone identifies a style, since it differs in all seven. The last index
// becomes 7, which styleIndex leads back to the same entry, as it does the 0 for no match.
FormStyleLook formStyleLook(const FormStyleColors& stored) {
    for (int index = 0; index < int(styles.size()); ++index)
        if (styles[index].stored[StripBottom] == stored[StripBottom]) return formStyleLook(index + 1);
    return formStyleLook(0);
}

// 0x4080FF gives red 255, green 128, blue 64.
QColor storedColor(TColor colour) {
    return QColor(colour & 0xFF, (colour >> 8) & 0xFF, (colour >> 16) & 0xFF);
}

QColor rowBarColor(TColor stored) {
    return sameHue(storedColor(stored), 0.65, theme().dark ? 0.6 : 0.57);
}

QColor fillColor(TColor stored) {
    if (isNone(stored)) return {};
    // The order of roles decides where a number stands in two columns: 0xB6B6B6 is found as
    // StripBottom and becomes #E4E6E9 in the light theme, not the #DBDEE3 of SelectedRow.
    for (const Role role : {StripBottom, AlternateRow, SelectedRow})
        if (const FormStyle* style = styleWith(stored, role)) return shown(*style, role);
    return theme().dark ? sameHue(storedColor(stored), 0.38, 0.21) : sameHue(storedColor(stored), 0.85, 0.91);
}

QColor alternateRowColor(TColor stored) {
    // Must come before isNone, which would turn away the system colour that the last style stores
    // for this role.
    if (const FormStyle* style = styleWith(stored, AlternateRow)) return shown(*style, AlternateRow);
    if (isNone(stored)) return theme().surface;
    return theme().dark ? sameHue(storedColor(stored), 0.12, 0.15) : sameHue(storedColor(stored), 0.85, 0.978);
}

QColor selectedRowColor(TColor stored) {
    if (const FormStyle* style = styleWith(stored, SelectedRow)) return shown(*style, SelectedRow);
    return formStyleLook(2).selectedRow;
}

std::pair<QColor, QColor> gradientColors(TColor one, TColor two) {
    // The pair is looked up as a whole first, because a white top means a different tint in each
    // style. Taken singly, white is none and becomes the plain surface.
    for (const FormStyle& style : styles)
        if (style.stored[StripTop] == one && style.stored[StripBottom] == two)
            return {shown(style, StripTop), shown(style, StripBottom)};
    const auto translated = [](TColor colour) {
        const QColor fill = fillColor(colour);
        return fill.isValid() ? fill : theme().surface;
    };
    return {translated(one), translated(two)};
}

QColor textColor(TColor stored, const QColor& fill) {
    if (isNone(stored)) return theme().text;
    QColor colour = storedColor(stored);
    // Text darkens on a fill above 0.18 and lightens otherwise. Either way the goal is in reach:
    // at 0.18 black has a contrast of 0.23 / 0.05 = 4.6 and white 1.05 / 0.23, about 4.57.
    const float step = luminance(fill) > 0.18 ? -0.02f : 0.02f;
    // Moves only the lightness, and stops at the first step that is legible or when the range is
    // used up. A colour that is already legible stays as stored.
    for (float light = colour.lightnessF(); contrast(colour, fill) < legible && light >= 0 && light <= 1; light += step)
        colour = QColor::fromHslF(std::max(0.f, colour.hslHueF()), colour.hslSaturationF(), light).toRgb();
    return colour;
}

// The fainter text3 is used only where it is legible on this fill.
QColor zeroColor(const QColor& fill) {
    return contrast(theme().text3, fill) < legible ? theme().text2 : theme().text3;
}

// The order of the two doesn't matter. Equal colours give 1, black and white 1.05 / 0.05 = 21.
double contrast(const QColor& one, const QColor& other) {
    const double first = luminance(one), second = luminance(other);
    return (std::max(first, second) + 0.05) / (std::min(first, second) + 0.05);
}

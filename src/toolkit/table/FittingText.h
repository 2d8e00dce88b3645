// What a column takes of a text from outside: a spreadsheet, another program, a scanner.
#pragma once

#include "session/Texts.h"

#include <QString>

#include <optional>

class GridTable;
class TZyColumn;
struct FieldText;

bool isNoAmount(const QString& text);  // blank, or the dash that spreadsheets show for a 0, also beside a sign of money

// What the column stores for a text from outside; nothing when it doesn't fit.
std::optional<QString> fittingText(const TZyColumn& column, const QString& text);
bool refusesSign(const TZyColumn& column, const QString& value);  // of a number below zero, as typing does
// The same for a list: it may bring back what its column holds already, though nobody could type that there.
std::optional<QString> listedText(const GridTable& table, const TZyColumn& column, const QString& text);

// A text pasted into a cell's or field's editor. Bare digits join the number that stands there, anything else takes its
// place; letter by letter a number would lose its sign, and a date would become another one.
enum class Pasting {
    Done,
    Refused,  // the text doesn't fit, and nothing has changed
    Typing    // the editor takes it as if typed
};
Pasting pasteValue(const TZyColumn& column, FieldText& state, const QString& text);
inline constexpr Phrase doesNotFitColumn{u"این مقدار با ستون جور نیست", u"This value does not fit the column",
                                         u"هذه القيمة لا تناسب العمود"};

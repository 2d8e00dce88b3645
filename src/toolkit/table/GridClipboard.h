// A block of cells as the text that spreadsheets exchange: cells separated by tabs, rows by line ends.
#pragma once

#include "session/Texts.h"

#include <QRect>
#include <QStringList>

#include <optional>
#include <vector>

class GridTable;
class OtherNames;
class SelectionProtocol;
class TZyColumn;
struct FieldText;

// Of screen columns and rows; numbers without separators.
QString blockText(const GridTable& table, const QRect& block);
QStringList blockFields(const GridTable& table, const QRect& block);

// Fills the cells from the current one on, as if typed: scripts run, read-only cells are passed, new rows are opened
// as Enter opens them. A text that doesn't fit its column leaves the cell as it was, and a line with another key its
// row; a row that lacks something opens no next one, and what would have followed is left out. The fields are those
// that the text was copied from in this program.
enum class Pasted { All, NotAllCells, NotAllRows };
Pasted pasteText(GridTable& table, SelectionProtocol& protocol, const QString& text, const QStringList& fields,
                 OtherNames& others);

std::vector<QStringList> readBlock(const QString& text);  // a cell in quotes may hold tabs and line ends
bool isBlock(const QString& text);                        // more than one cell
QString lineOf(const QString& text);                      // what a field takes, also of a cell of several lines

bool isNoAmount(const QString& text);  // blank, or the dash that spreadsheets show for a 0

// What the column stores for a text from outside; nothing when it doesn't fit.
std::optional<QString> fittingText(const TZyColumn& column, const QString& text);
bool refusesSign(const TZyColumn& column, const QString& value);  // of a number below zero, as typing does

// A text pasted into a cell's or field's editor. Bare digits join the number that stands there, anything else takes its
// place; letter by letter a number would lose its sign, and a date would become another one.
enum class Pasting {
    Done,
    Refused,  // it doesn't fit, and nothing has changed
    Typing    // the editor takes it as if typed
};
Pasting pasteValue(const TZyColumn& column, FieldText& state, const QString& text);
inline constexpr Phrase doesNotFitColumn{u"این مقدار با ستون جور نیست", u"This value does not fit the column",
                                         u"هذه القيمة لا تناسب العمود"};

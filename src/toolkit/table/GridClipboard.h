// A block of cells as the text that spreadsheets exchange: cells separated by tabs, rows by line ends.
#pragma once

#include "session/Texts.h"

#include <QRect>
#include <QStringList>

#include <optional>
#include <vector>

class GridTable;
class SelectionProtocol;
class TZyColumn;
struct FieldText;

QString blockText(const GridTable& table, const QRect& block);  // screen columns and rows; numbers without separators

// Fills the cells from the current one on, as if typed: scripts run, read-only cells are passed, new rows are opened
// as Enter opens them. False when a text didn't fit its column; that cell keeps its value.
bool pasteText(GridTable& table, SelectionProtocol& protocol, const QString& text);

std::vector<QStringList> readBlock(const QString& text);  // a cell in quotes may hold tabs and line ends
bool isBlock(const QString& text);                        // more than one cell

// What the column stores for a text from outside; nothing when it doesn't fit.
std::optional<QString> fittingText(const TZyColumn& column, const QString& text);

// A number pasted into its editor: bare digits join those that stand there, anything else takes their place. False
// when it doesn't fit, and then nothing changes.
bool pasteNumber(const TZyColumn& column, FieldText& state, const QString& text);
inline constexpr Phrase doesNotFitColumn{u"این مقدار با ستون جور نیست", u"This value does not fit the column",
                                         u"هذه القيمة لا تناسب العمود"};

// Every font of the program is made here. Stored digits and signs stay ASCII: the text family shows the digits as
// Persian ones, the amount family also "/" and "." as the thousands and decimal signs. Latin runs keep Latin digits.
#pragma once

#include "toolkit/table/ZyColumn.h"

#include <QFont>

QFont textFont(double points = 10, bool bold = false);
QFont amountFont(double points = 10, bool bold = false);  // number and currency columns, their editors and totals
QFont latinFont(double points = 10, bool bold = false);   // English windows and columns

enum class FontUse { Cell, Label, ColumnTitle, WindowTitle };

// The font of a stored name, size and style. Any name gives our family; a size nobody chose is the usual one of its
// use.
QFont fontOf(const FontSpec& stored, FontUse use = FontUse::Cell);
// Font of a column's cells, in the family that the column's type and language need.
QFont columnFont(const TZyColumn& column);
bool isAmount(const TZyColumn& column);

// The text in lines of this width at most. Qt's own wrapping counts the blank at a line's end and so indents Persian
// lines.
QString wrapped(const QString& text, const QFont& font, int width);

// What a cell shows for its stored text, and how: texts, amounts, ticks, pictures, titles. No widget needed, so print
// and tests use it too.
#pragma once

#include "toolkit/table/ZyColumn.h"

#include <QColor>
#include <QFont>
#include <QRect>

class QPainter;

// The column holds quantities. Numbers of documents have the same type, but are centred.
bool isQuantity(const TZyColumn& column);

// The text of a cell as shown, digits still ASCII. A combo of codes shows names; a number that can't be read shows as
// it is, and a date without a day, which is none, as nothing. Scripts read the stored text.
QString shownText(const TZyColumn& column, const QString& stored);

struct CellStyle {
    QFont font;
    QColor color;
    QColor fill;  // the cell's background
    Qt::Alignment alignment;
    Qt::LayoutDirection direction = Qt::LeftToRight;
    QRect view = {};  // where the cell is cut off by the edge of the grid; a null one cuts nothing
};

// Draws a cell's text in a single line. `place` is the cell without its margins. A text that doesn't fit ends with "…".
// A figure that doesn't fit is replaced by "…" as a whole, since half a figure would be read as another figure.
void drawCellText(QPainter& painter, const QRect& place, const QString& text, const CellStyle& style);

// Right to left as soon as there is one such letter: a Persian sentence may start with a Latin name.
// In an English window the first letter decides.
Qt::LayoutDirection readingDirection(QStringView text);
// A number that follows a Latin word in a Persian sentence belongs to the sentence and gets its digits.
QString withSentenceDigits(const QString& text);
// In such a sentence "-500" and "021-5555" would come apart at their dashes.
QString withWholeNumbers(const QString& text);

Qt::Alignment alignmentOf(const TZyColumn& column);
bool isZero(QStringView text);

void drawPictureMark(QPainter& painter, const QRect& cell, const QColor& colour, bool film);
void drawPictureFile(QPainter& painter, const QRect& cell, const QString& text);  // "file#note"
// A title turned by its angle, placed by its two alignments.
void drawTurnedTitle(QPainter& painter, const QRect& cell, const TZyColumn& column, const QString& title);
QSize turnedSize(const TZyColumn& column, const QString& title);

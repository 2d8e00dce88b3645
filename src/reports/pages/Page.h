// A finished page as plain marks, and the one function that draws them: for the preview, the printer, PDF and
// pictures. Paper is black on white whatever the theme.
#pragma once

#include <QColor>
#include <QRectF>
#include <QString>

#include <vector>

class QPainter;

struct TextLook {
    double points = 8.5;
    bool bold = false, italic = false, underline = false;
    bool latin = false;  // Latin digits in every language
    QColor color = Qt::black;
    Qt::AlignmentFlag alignment = Qt::AlignRight;

    double lineHeight() const { return points * 96 / 72 * 1.4; }
};

struct Mark {
    enum Kind { Text, Line, Box, Picture, Barcode };
    Kind kind = Text;
    QRectF place = {};   // a line runs from corner to corner
    QString text = {};   // for a picture the path of its file
    TextLook look = {};  // the colour also draws lines and the frames of boxes; invalid: no frame
    QColor fill = {};    // inside of a box
    bool wraps = false;  // a text that doesn't wrap shrinks until it fits: nothing is ever cut off
    int line = 0;        // texts of one line of the paper have the same number
};

struct Page {
    QSizeF size;     // in 1/96 inch, the unit that paint() expects of its painter
    QPointF origin;  // of the marks
    double zoom = 1;
    bool landscape = false, rightToLeft = true;
    std::vector<Mark> marks;

    QRectF onPaper(const QRectF& place) const { return {origin + place.topLeft() * zoom, place.size() * zoom}; }
};

void paint(QPainter& painter, const Page& page);
double textWidth(const QString& text, const TextLook& look);  // on one line
int linesNeeded(const QString& text, const TextLook& look, double width);

QString plainText(const Mark& mark);  // without signs of direction, amounts with "," and "."
QString pageText(const Page& page);

// Code 128, drawn as rectangles so that it is sharp on every printer.
#pragma once

#include <QRectF>
#include <QString>

#include <vector>

class QPainter;

struct Bars {
    int modules = 0;                        // the width of the whole, in narrowest bars; 0: the text has no barcode
    std::vector<std::pair<int, int>> bars;  // start and width
};

Bars code128(const QString& text);
void paintBarcode(QPainter& painter, const QRectF& place, const QString& text);  // centred, with its quiet zones

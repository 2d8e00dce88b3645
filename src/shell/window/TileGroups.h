// Tiles of one size in groups side by side, as the options say. A group that is too high for the board gets smaller,
// square tiles, down to a size that can still be read; then the board scrolls.
#pragma once

#include <QList>
#include <QRect>

struct TileGrouping {
    QSize tile;
    QPoint start;        // from the reading side, and from the top
    int groupWidth = 0;  // a row wraps before it reaches this
    int boardHeight = 0;
};

// The places of all tiles, counted from the reading side.
QList<QRect> groupedTiles(const QList<int>& groupSizes, const TileGrouping& grouping);

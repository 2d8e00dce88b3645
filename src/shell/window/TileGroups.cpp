/*
 * Lays out groups of tiles side by side, each filled row by row within the group's width. A group
 * that would reach below the board is laid out again with smaller square tiles; the next one
 * starts behind its rightmost tile.
 */
#include "shell/window/TileGroups.h"

namespace {

constexpr int edge = 4, tileGap = 5, groupGap = 20, smallestTile = 48;

QList<QRect> rowsOf(int count, QSize tile, int left, const TileGrouping& grouping) {
    QList<QRect> places;
    for (QPoint at(0, grouping.start.y()); places.size() < count;) {
        places += QRect(at + QPoint(left + edge, 0), tile);
        at.rx() += tile.width() + tileGap;
        if (at.x() + tile.width() >= grouping.groupWidth) at = {0, at.y() + tile.height() + tileGap};
    }
    return places;
}

}  // namespace

QList<QRect> groupedTiles(const QList<int>& groupSizes, const TileGrouping& grouping) {
    QList<QRect> places;
    int reached = grouping.start.x();
    for (const int count : groupSizes) {
        QList<QRect> group = rowsOf(count, grouping.tile, reached + groupGap, grouping);
        // last() needs groups of at least one tile. Each round takes off a sixth: 100, 84, 70, 59,
        // 50, then 48, where it stops even if the group is still too tall.
        while (group.last().bottom() + 1 >= grouping.boardHeight && group.last().height() > smallestTile) {
            const int side = std::max(smallestTile, group.last().height() - group.last().height() / 6);
            group = rowsOf(count, {side, side}, reached + groupGap, grouping);
        }
        for (const QRect& place : group) reached = std::max(reached, place.right() + 1 - edge + tileGap);
        places += group;
    }
    return places;
}

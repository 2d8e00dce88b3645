// Places of all that the home page shows, from sizes alone: company and day on top, the menu's tiles, sales and
// purchases below them, and at the far end the day's note with the reminders and the users.
#pragma once

#include <QList>
#include <QRect>

namespace board {
inline constexpr int gap = 12, tileHeight = 102, headHeight = 108;  // the head shows company and day
}

struct BoardSizes {
    QSize room;
    bool rightToLeft = false;
    int dayWidth = 0;  // of the day's text
    // As stored: a size of 0 is the usual one, and the corner (0, 0) the next place in the rows.
    QList<QRect> tiles = {};
    QList<QRect> grouped = {};  // from the reading side; they hold over the stored places
    int figures = 0;            // least height of sales and purchases; 0: they aren't shown
    bool reminders = false, users = false;
};

struct BoardPlan {
    QSize size, usualTile;
    int raised = 0;  // how much higher than their stored places tiles stand on a low board
    QList<QRect> tiles;
    QRect company, day, figures, note, reminders, users;  // empty: there is no room, or nothing to show
};

// Tiles without a stored place stand in rows of equal length from the reading side, and don't close up when one is
// moved. On a low board company and day share a line, and the tiles are as low as it takes to show the figures below
// them.
BoardPlan planOf(const BoardSizes& sizes);

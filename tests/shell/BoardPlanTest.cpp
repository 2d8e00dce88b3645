// The home page's places, without a window.
#include "shell/window/BoardPlan.h"

#include <gtest/gtest.h>

namespace {

// Tiles come first and then the six fixed areas, in the same order for any plan, so equal indexes
// in two lists mean the same place as long as the same places are empty. Empty ones are dropped
// because a part that is not shown has no area to compare.
QList<QRect> allOf(const BoardPlan& plan) {
    QList<QRect> places =
        plan.tiles + QList{plan.company, plan.day, plan.figures, plan.note, plan.reminders, plan.users};
    places.removeIf([](const QRect& place) { return place.isEmpty(); });
    return places;
}

TEST(BoardPlan, NothingOverlapsOnAnyScreenAndRightToLeftIsItsMirror) {
    for (const QSize room : {QSize(640, 480), QSize(1024, 560), QSize(1366, 600), QSize(1920, 940), QSize(3840, 2000)})
        for (const int tiles : {1, 9, 30})
            for (const bool full : {false, true}) {
                // Each tile has an empty rectangle, so the plan must find the places itself.
                BoardSizes sizes{.room = room, .tiles = QList<QRect>(tiles, QRect(0, 0, 0, 0))};
                sizes.figures = full ? 90 : 0;
                sizes.reminders = sizes.users = full;
                const BoardPlan plan = planOf(sizes);
                const QList<QRect> places = allOf(plan);
                sizes.rightToLeft = true;
                const QList<QRect> mirrored = allOf(planOf(sizes));
                // The loop below pairs the two lists by index, which would run past the end of the
                // shorter one.
                ASSERT_EQ(places.size(), mirrored.size());
                for (int i = 0; i < places.size(); ++i) {
                    const QRect& place = places[i];
                    EXPECT_TRUE(QRect({0, 0}, plan.size).contains(place));
                    // QRect::right() is the last column inside, hence the extra 1. In a plan 1000
                    // wide, a place at 10 with width 200 has right() 209, and its mirror starts at
                    // 1000 - 209 - 1 = 790.
                    EXPECT_EQ(mirrored[i], QRect({plan.size.width() - place.right() - 1, place.top()}, place.size()));
                    // Comparing only with earlier places tests each pair once and never a place
                    // with itself.
                    for (int other = 0; other < i; ++other)
                        EXPECT_FALSE(place.intersects(places[other]))
                            << room.width() << " with " << tiles << ": " << other << " and " << i;
                }
            }
}

TEST(BoardPlan, ATileFromALargerScreenStandsBesideTheNoteAndTheOthersStay) {
    for (const bool rightToLeft : {false, true}) {
        BoardSizes sizes{.room = {1100, 800}, .rightToLeft = rightToLeft, .tiles = QList<QRect>(6, QRect(0, 0, 0, 0))};
        const BoardPlan before = planOf(sizes);
        // A left edge of 1800 lies far outside the room of 1100. The height 0 is replaced by the
        // usual one, while the width 300 is kept.
        sizes.tiles[2] = {rightToLeft ? 5 : 1800, 500, 300, 0};
        const BoardPlan plan = planOf(sizes);
        EXPECT_EQ(plan.tiles[2].size(), QSize(300, before.usualTile.height()));
        EXPECT_FALSE(plan.tiles[2].intersects(plan.note));
        EXPECT_TRUE(QRect({0, 0}, plan.size).contains(plan.tiles[2]));
        // The tile after the moved one must not slide into the gap it left.
        EXPECT_EQ(plan.tiles[3], before.tiles[3]);
    }
}

TEST(BoardPlan, TilesAreAsLowAsItTakesToShowTheFigures) {
    BoardSizes sizes{.room = {1366, 600}, .tiles = QList<QRect>(20, QRect(0, 0, 0, 0))};
    // Measured while figures is still 0, so it is the height that tiles have when nothing competes
    // for the room.
    const int usual = planOf(sizes).usualTile.height();
    sizes.figures = 180;
    const BoardPlan plan = planOf(sizes);
    EXPECT_LT(plan.usualTile.height(), usual);
    EXPECT_EQ(plan.figures.height(), 180);
    EXPECT_LE(plan.figures.bottom(), sizes.room.height());
}

}  // namespace

// Positions against a plain list of row tops: hidden and double rows anywhere, both reading directions.
#include "toolkit/grids/GridGeometry.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// Builds grids by hand and compares every answer with figures worked out separately. The first
// test gives random heights to rows, adds them up in a plain list, then scrolls by what scrollFor
// returns and looks the rows up again by pixel. The second mirrors columns by hand for both
// reading directions.
TEST(GridGeometry, AgreesWithAListOfRowTops) {
    std::mt19937 random(7);
    constexpr int rows = 400, usual = 24, above = 26, below = 27;
    GridGeometry grid;
    grid.setColumns({40, 100, 60, 200, 80});
    grid.setRows(rows + 1, usual);
    // 353 less 26 and 27 leaves 300, twelve and a half usual rows, so an edge of the view cuts
    // through a row.
    grid.setView({300, 353}, above, below, true);
    std::vector<int> heights(rows + 1, usual);
    for (int change = 0; change < 600; ++change) {
        // Gives 1 to 400: row 0, the title, keeps its height, and its tops are counted from below
        // it.
        const int row = int(random() % rows) + 1;
        heights[size_t(row)] = std::array{0, usual, 2 * usual}[random() % 3];
        grid.setRowHeight(row, heights[size_t(row)]);
    }
    int top = 0;
    for (int row = 1; row <= rows; ++row) {
        ASSERT_EQ(grid.rowTop(row), top) << row;
        ASSERT_EQ(grid.rowHeight(row), heights[size_t(row)]) << row;
        top += heights[size_t(row)];
    }
    EXPECT_EQ(grid.rowsHeight(), top);

    for (const int row : {1, 2, 77, 200, 399, 400, 150, 3}) {  // going there shows the whole row
        const QPoint scroll = grid.scrollFor(1, row);
        grid.scrollTo(scroll.x(), scroll.y());
        if (heights[size_t(row)] == 0) continue;
        const QRect place = grid.row(row);
        EXPECT_TRUE(grid.rowsArea().contains(place)) << row;
        EXPECT_EQ(grid.rowAt(place.top()), row);
        // QRect::bottom() is the last pixel inside, so it still belongs to this row and not to the
        // next.
        EXPECT_EQ(grid.rowAt(place.bottom()), row);
    }
}

TEST(GridGeometry, ColumnsRunFromTheReadingSide) {
    for (const bool rightToLeft : {true, false}) {
        GridGeometry grid;
        grid.setColumns({40, 100, 60, 200, 80});
        grid.setRows(3, 24);
        grid.setView({300, 200}, 26, 0, rightToLeft);
        EXPECT_EQ(grid.cell(0, 1).left(), rightToLeft ? 260 : 0);
        EXPECT_EQ(grid.cell(1, 1).left(), rightToLeft ? 160 : 40);
        // The columns are 480 wide in a view of 300, so the last one shows only after scrolling.
        const QPoint scroll = grid.scrollFor(4, 1);
        grid.scrollTo(scroll.x(), scroll.y());
        const QRect last = grid.cell(4, 1);
        EXPECT_EQ(rightToLeft ? last.left() : last.right(), rightToLeft ? 0 : 299);
        EXPECT_EQ(grid.colAt(last.center().x()), 4);
        EXPECT_EQ(grid.colAt(grid.cell(0, 1).center().x()), 0);  // stays in place
        grid.scrollTo(0, 0);
        EXPECT_EQ(grid.scrollFor(1, 1), QPoint(0, 0));
        EXPECT_EQ(grid.firstShownCol(), 1);
        // 105 is past the 100 of column 1, which is gone, while column 2 has lost 5 pixels and
        // counts as shown.
        grid.scrollTo(105, 0);
        EXPECT_EQ(grid.firstShownCol(), 2);
        EXPECT_EQ(grid.rowAt(190), -1);
        EXPECT_EQ(grid.rowAt(10), 0);
        grid.setColumns({40, 100});
        grid.scrollTo(0, 0);
        EXPECT_EQ(grid.row(1), grid.cell(0, 1) | grid.cell(1, 1));  // ends with its last column
    }
}

}  // namespace

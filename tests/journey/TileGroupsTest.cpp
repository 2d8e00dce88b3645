// The tiles of the main window in groups.
#include "shell/window/TileGroups.h"

#include "catalog/DmLocal.h"
#include "session/Services.h"
#include "shell/window/MainWindow.h"
#include "shell/window/TileBoard.h"
#include "support/WholeProgram.h"
#include "support/Widgets.h"

#include <QApplication>

#include <gtest/gtest.h>

// Checks where groupedTiles() puts tiles, and when the main window takes another size for them.
// With a gap of 5, the second tile stands at 34 + 100 + 5 = 139 and the next row at 10 + 60 + 5 =
// 75.
TEST(TileGroups, RowsWrapAndGroupsStandSideBySide) {
    const QList<QRect> places =
        groupedTiles({3, 1}, {.tile = {100, 60}, .start = {10, 10}, .groupWidth = 250, .boardHeight = 500});
    EXPECT_EQ(places, QList<QRect>({{34, 10, 100, 60}, {139, 10, 100, 60}, {34, 75, 100, 60}, {264, 10, 100, 60}}));
}

// Two tiles 120 high are too much for a board of 210, so they shrink to 100 each; on an almost
// flat board they stop at 48.
TEST(TileGroups, HighGroupShrinksButNotForEver) {
    TileGrouping grouping{.tile = {100, 120}, .start = {0, 0}, .groupWidth = 50, .boardHeight = 210};
    EXPECT_EQ(groupedTiles({2}, grouping).last().size(), QSize(100, 100));
    grouping.boardHeight = 3;
    EXPECT_EQ(groupedTiles({2}, grouping).last().size(), QSize(48, 48));
}

TEST(TileGroups, MainWindowTakesTheSizeOfTheOptions) {
    WholeProgram program;
    program.openCompany();
    auto& window = dynamic_cast<MainWindow&>(*services().definitions);
    const Tile* tile = window.board()->tiles().first();
    const QRect before = tile->geometry();
    window.run("SettingButtom2", {}, {}, {});
    // With unchanged options the command must move nothing.
    EXPECT_EQ(tile->geometry(), before);
    DmLocal().OptionList.SetByName(u"WidthButton", "130");
    DmLocal().OptionList.SetByName(u"HeightButton", "100");
    window.run("SettingButtom2", {}, {}, {});
    EXPECT_EQ(tile->size(), QSize(130, 100));
    savePicture(&window, "tiles-in-groups");
}

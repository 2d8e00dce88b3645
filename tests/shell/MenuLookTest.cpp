// What a menu entry says about its ribbon button and its tile, and the splash before them.
#include "dialogs/MessageWindow.h"
#include "shell/start/Splash.h"
#include "shell/window/RibbonBar.h"
#include "shell/window/TileBoard.h"
#include "support/ModalAnswers.h"
#include "support/OpenCompany.h"
#include "support/Widgets.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Theme.h"

#include <QScopedValueRollback>
#include <QTabBar>
#include <QTemporaryDir>
#include <QToolButton>

#include <gtest/gtest.h>

namespace {

// Tests fill page through add() and hand it, or its children, to the ribbon or the tile board. The
// look is installed in the constructor, before a test builds its widgets.
class MenuLook : public testing::Test {
protected:
    MenuLook() { installLook(); }

    // Code and image number are the entry's place counted from 1, so the third call gives "Entry
    // 3". Use the reference before the next add(), which may move the entries.
    MenuEntry& add() {
        MenuEntry& entry = page.children.emplace_back();
        entry.MenuCode = entry.ImageIndex = int(page.children.size());
        entry.Caption = QStringLiteral("Entry %1").arg(entry.MenuCode);
        return entry;
    }

    OpenCompany company;
    MenuActions actions{nullptr, [](int) {}, storedIcon};
    MenuEntry page;
};

TEST_F(MenuLook, RibbonButtonsTakeSizeWidthAndPlaceOfTheIcon) {
    page.Caption = QStringLiteral("Page");
    add();
    // 1150 has to come out as a button 150 wide, see below.
    add().BtnStyle = 1150;
    add().BtnStyle = 2;
    add().BtnStyle = 3;
    add().BtnImgPos = 3;
    RibbonBar ribbon;
    ribbon.show({page}, actions);
    ribbon.resize(800, ribbon.height());
    activate(&ribbon);
    savePicture(&ribbon, QStringLiteral("shell-ribbon-sizes"));

    QList<QToolButton*> buttons = ribbon.findChildren<QToolButton*>();
    // The ribbon may hold tool buttons that aren't menu entries. Those have no default action, and
    // with them left in the indexes below would no longer match the order of add().
    buttons.removeIf([](QToolButton* button) { return !button->defaultAction(); });
    ASSERT_EQ(buttons.size(), 5);
    EXPECT_EQ(buttons[0]->toolButtonStyle(), Qt::ToolButtonTextUnderIcon);
    EXPECT_EQ(buttons[1]->width(), 150);
    EXPECT_LT(buttons[2]->height(), buttons[0]->height());
    EXPECT_EQ(buttons[3]->toolButtonStyle(), Qt::ToolButtonIconOnly);
    EXPECT_EQ(buttons[4]->toolButtonStyle(), Qt::ToolButtonTextBesideIcon);
}

TEST_F(MenuLook, EntriesScrollWhereTheWindowIsNarrow) {
    page.Caption = QStringLiteral("Page");
    for (int entry = 0; entry < 15; ++entry) add();
    for (const Qt::LayoutDirection direction : {Qt::LeftToRight, Qt::RightToLeft}) {
        RibbonBar ribbon;
        ribbon.setLayoutDirection(direction);
        ribbon.show({page}, actions);
        EXPECT_LT(ribbon.minimumSizeHint().width(), 500);
        ribbon.resize(500, ribbon.height());
        activate(&ribbon);
        QToolButton* last = nullptr;
        for (auto* button : ribbon.findChildren<QToolButton*>())
            if (button->text() == u"Entry 15") last = button;
        // The last entry has to start out of sight, or the scrolling below would prove nothing.
        ASSERT_TRUE(last && last->visibleRegion().isEmpty());
        // The limit of 20 is above the 15 entries, so the loop ends even if the focus never
        // arrives, and the width check then fails.
        for (int entry = 0; entry < 20 && !last->hasFocus(); ++entry) typeKey(Qt::Key_Tab);
        EXPECT_EQ(last->visibleRegion().boundingRect().width(), last->width());
    }
}

TEST_F(MenuLook, ALongCompanyNameLeavesThePagesWhole) {
    const QScopedValueRollback english(session().CurrentLanguageId, 2);
    // The constructor has installed the look under the former language, so it is installed again
    // under this one.
    installLook();
    std::vector<MenuEntry> pages(9);
    for (MenuEntry& each : pages) each.Caption = QStringLiteral("Some entries");
    RibbonBar ribbon;
    ribbon.show(pages, actions);
    ribbon.setCompany(QStringLiteral("Household goods and stationery, ").repeated(6) + QStringLiteral("1405"));
    ribbon.resize(1366, ribbon.height());
    activate(&ribbon);
    savePicture(&ribbon, QStringLiteral("shell-ribbon-long-name"));
    // Six repeats of the name are far too long for 1366 pixels; the name has to give way and not
    // the tabs.
    EXPECT_GE(ribbon.tabs()->width(), ribbon.tabs()->sizeHint().width());
}

TEST_F(MenuLook, ATileShowsItsPictureWhereTheFileExists) {
    const QTemporaryDir folder;
    QPixmap red(64, 64);
    red.fill(Qt::red);
    red.save(folder.filePath("red.png"));
    // Both tiles are set up alike but for the file, so a difference in colour comes from the
    // picture alone. The missing one shows the soft colour of the theme.
    for (const char* file : {"red.png", "gone.png"}) {
        MenuEntry& entry = add();
        entry.Thumbnail = true;
        entry.ThumbnailImage = folder.filePath(file);
    }
    TileBoard board;
    board.setLayoutDirection(Qt::LeftToRight);
    board.showTiles(page.children, actions);
    // One point is read in both tiles, so it must lie on the plate and off the caption.
    const QPoint onPlate(20, 36);
    EXPECT_EQ(board.tiles()[0]->grab().toImage().pixelColor(onPlate), QColor(Qt::red));
    EXPECT_EQ(board.tiles()[1]->grab().toImage().pixelColor(onPlate), theme().soft);
}

TEST_F(MenuLook, TheSplashNeverCoversAMessage) {
    Splash splash;
    EXPECT_TRUE(splash.isVisible());
    savePicture(&splash, QStringLiteral("shell-splash"));
    ModalAnswers answers;
    // ask() blocks until the box is answered, so the splash is looked at from inside the answer.
    // Return then closes the box and lets ask() come back.
    answers.then("the message", [&](QWidget&) {
        EXPECT_FALSE(splash.isVisible());
        typeKey(Qt::Key_Return);
    });
    MessageWindow().ask({}, QStringLiteral("No server"), BoxIcon::Error, BoxButtons::One, 0);
}

}  // namespace

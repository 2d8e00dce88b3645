// The menus of a window as entries, read from MenuDesign and filtered for the user of the session. Nothing here is a
// widget: menus, ribbon buttons, tiles and key buttons show the same entries, through the actions of MenuActions.h.
#pragma once

#include <QString>
#include <QStringList>

#include <memory>
#include <optional>
#include <vector>

class TFormInfo;

enum class MenuKind { Popup = 0, Main = 1, RightMain = 2 };  // as MenuDesign.MenuType says it

struct MenuEntry {
    int MenuCode = 0;  // of the row whose event runs: an entry that is a link carries the code of its target
    int ParentCode = 0, ImageIndex = -1, Color = 0, Shakhes = 0, MenuTop = 0;
    QString Name, Caption, ShortCut, Hint;
    QString FontName, FontStyle;
    int FontSize = 0;
    int BtnImgPos = 0, BtnStyle = 0;  // ribbon button: picture place and group width, size style and width
    bool Thumbnail = false;           // shown as a tile
    QString ThumbnailImage;
    int ThumbnailWidth = 0, ThumbnailHeight = 0, ThumbnailLeft = 0, ThumbnailTop = 0;  // 0: automatic
    std::vector<MenuEntry> children;
    bool operator==(const MenuEntry&) const = default;

    bool isSeparator() const { return Caption == u"-"; }
};

// Windows keep the menus that they opened with. The main window's are read when a company is opened.
struct MenuRows;
std::shared_ptr<const MenuRows> storedMenus(int objectId);  // menus of a definition, as the catalog has them now
std::shared_ptr<const MenuRows> menusOf(const TFormInfo& window);
bool areSame(const MenuRows& a, const MenuRows& b);

std::vector<MenuEntry> menuEntries(const TFormInfo& window, MenuKind kind);  // top entries with their submenus
std::vector<MenuEntry> menuEntries(int objectId, MenuKind kind);             // for the main window
QStringList entriesForEditors(int objectId);   // captions of the functions that the right to edit this menu opens
bool mayChangeForAll();                        // the start menu, and whatever else looks the same to all users
bool isOpenToUser(const QString& definition);  // the user may view the definition
bool isOfferedToUser(const QString& command);  // some menu offers the command to the user
std::vector<MenuEntry> keyButtons(const TFormInfo& window);    // above a window's grid, in their order
std::vector<MenuEntry> goodsButtons(const TFormInfo& window);  // quick sale: strip of goods and commands

// "3- caption", "&ب- caption": numbers the entries of one level, separators left out.
QString numberedCaption(const QString& caption, int position);

// BtnStyle and BtnImgPos hold two numbers in one: 2150 is style 2 with a width of 150.
struct RibbonCode {
    int kind = 0, width = 0;  // width 0: automatic
    bool operator==(const RibbonCode&) const = default;
};
RibbonCode ribbonCode(int stored);

struct MenuEvent {
    int MenuCode = 0;
    QString Caption, ShortCut, name, param1, param2, param3;
    bool operator==(const MenuEvent&) const = default;
};
std::optional<MenuEvent> menuEvent(const TFormInfo& window, int menuCode);
std::optional<MenuEvent> menuEvent(int menuCode);  // of the main window
// The entry behind a key, "Ctrl+F"; one that is closed to the user counts as none.
std::optional<MenuEvent> keyEvent(const TFormInfo& window, const QString& shortCut);
// Caption of the entry behind a key for which keyEvent() has found none, if it is there for others; "": the window has
// no such key.
QString closedKey(const TFormInfo& window, const QString& shortCut);
std::optional<MenuEvent> keyOfMainWindow(const QString& shortCut);  // the main window's keys work in all windows

void runMenuCode(int menuCode);  // an entry of the main window

void forgetMenus();  // the main window's: its next menu is read anew

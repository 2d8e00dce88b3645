/*
 * Describes the five windows on trees of codes and registers each under its name. What sets
 * windows of one class apart is the profile they are given: two share BrowserWindow, two
 * TreeWindow, and the last is an OptionsWindow. Some profiles are changed copies of another and
 * must stay below the one they copy, because objects in a file are initialised from top to bottom.
 */
#include "forms/accounts/AccountsKind.h"

#include "forms/FormRegistry.h"
#include "forms/accounts/browser/BrowserWindow.h"
#include "forms/accounts/tree/OptionsWindow.h"

namespace {

constexpr const char16_t* entered = u"ورود به فرم";

const BrowserProfile browser{{.profile = In::Browser,
                              .commands = accountCommands,
                              .scripts = &accountScripts,
                              .icon = "diagram-3",
                              .logText = entered}};

// Starts as the browser, so a field that isn't set here, such as the commands or the log text,
// follows any change there.
const BrowserProfile picker = [] {
    BrowserProfile row = browser;
    row.profile = In::Picker;
    row.icon = "boxes";
    row.asksLibrary = row.saysWhyNot = row.knowsSpecialLists = false;
    row.hasStockColumns = row.keepsFirstList = row.groupsRows = true;
    row.mayStayOnTop = false;
    row.search = {.abbreviations = 3, .goodsHaveOwnOption = false, .firstAbbreviationSeeks = true};
    return row;
}();

const CommandTable& noOwnCommands() {
    static const CommandTable none("Trees that only show", In::Nowhere, {});
    return none;
}

const TreeProfile treeEditor = [] {
    TreeProfile row{{.profile = In::Tree, .commands = accountCommands, .scripts = &accountScripts, .icon = "diagram-3"},
                    {u"موارد", u"Items", u"العناصر"},
                    "2"};
    row.takesOptions = true;
    return row;
}();

const TreeProfile treeViewer = [] {
    TreeProfile row{{.profile = In::Tree, .commands = noOwnCommands, .scripts = &libraryScripts, .icon = "diagram-3"},
                    {u"لیست", u"List", u"القائمة"},
                    "0"};
    row.hasBackground = true;
    return row;
}();

// Shares titles and commands with the tree editor, but switches off the options that the editor
// had switched on.
const TreeProfile settings = [] {
    TreeProfile row = treeEditor;
    row.icon = "gear";
    row.keepsPlacement = row.takesOptions = false;
    return row;
}();

}  // namespace

void registerAccountWindows(FormRegistry& registry) {
    registry.add("FrmGetSubject", [] { return new BrowserWindow(browser); });
    registry.add("FrmGetSubjectNew", [] { return new BrowserWindow(picker); });
    registry.add("FrmGetTree", [] { return new TreeWindow(treeEditor); });
    registry.add("FrmGetSubjectTree", [] { return new TreeWindow(treeViewer); });
    registry.add("FrmOptions", [] { return new OptionsWindow(settings); });
}

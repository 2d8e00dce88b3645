#include "forms/accounts/AccountsKind.h"

#include "forms/FormRegistry.h"
#include "forms/accounts/browser/BrowserWindow.h"

namespace {

constexpr const char16_t* entered = u"ورود به فرم";

const BrowserProfile browser{{.profile = In::Browser,
                              .commands = accountCommands,
                              .scripts = &accountScripts,
                              .icon = "diagram-3",
                              .logText = entered}};

const BrowserProfile picker = [] {
    BrowserProfile row = browser;
    row.profile = In::Picker;
    row.icon = "boxes";
    row.asksLibrary = row.saysWhyNot = row.knowsSpecialLists = false;
    row.hasStockColumns = row.keepsFirstList = true;
    row.search = {.abbreviations = 3, .goodsHaveOwnOption = false, .firstAbbreviationSeeks = true};
    return row;
}();

}  // namespace

void registerAccountWindows(FormRegistry& registry) {
    registry.add("FrmGetSubject", [] { return new BrowserWindow(browser); });
    registry.add("FrmGetSubjectNew", [] { return new BrowserWindow(picker); });
}

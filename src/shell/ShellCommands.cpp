/*
 * Holds the commands that the main window and the company list run by name. Each row gives a name,
 * the window it belongs to, its parameters, a description and the function to run. A function that
 * takes a MainCall or ListCall reaches its window through `owner`; one that takes a plain Call
 * needs no window. shellCommands() joins both tables, and ShellContext::ActionForm() searches them
 * before it passes a name on.
 */
#include "shell/ShellCommands.h"

#include "admin/optimiser/ZyOptimize.h"
#include "admin/years/CompanyWindows.h"
#include "designer/forms/ShowDetail.h"
#include "designer/reports/ReportWizard.h"
#include "forms/FloatingWindows.h"
#include "session/Session.h"
#include "shell/company/SelectWindow.h"
#include "shell/window/MainWindow.h"
#include "shell/window/TileBoard.h"

namespace {

using MainCall = ShellCall<MainWindow>;
using ListCall = ShellCall<SelectWindow>;

// Floating windows go first; if they don't all close, or the optimiser's window returns false, the
// program simply stays open. Otherwise it ends, and leaveWithoutQuestion() has to come before
// close(), which acts on it.
void optimise(MainCall& call) {
    if (!closeFloatingWindows() || !TZyOptimize().ShowForm()) return;
    call.owner.leaveWithoutQuestion();
    call.owner.close();
}

// The first column is what callers pass as text, so a changed name breaks them. "Close" stands in
// both tables; the second column tells the two apart. A function with a MainCall casts the window
// to that of the main window and throws std::bad_cast for another one, so it belongs only in rows
// of In::Main. Where a number is expected, toInt() makes 0 of a text that is none.
const Command mainCommands[] = {
    {"Close", In::Main, "", "Closes the program", [](MainCall& call) { call.owner.close(); }},
    {"CloseProgram", In::Main, "", "Closes the company; a menu entry offers the backup first",
     [](MainCall& call) { call.owner.CloseDataBase(); }},
    {"MainMenu", In::Main, "", "Offers the companies", [](MainCall& call) { call.owner.chooseCompany(); }},
    {"SelectCompany", In::Main, "definition; module",
     "Walks to a company and its year, then opens the definition there",
     [](MainCall& call) { call.owner.selectCompany(call.p1, call.p2); }},
    {"Execute", In::Main, "definition; catalog", "Opens the company of that catalog, and the definition in it",
     [](MainCall& call) { call.owner.execute(call.p1, call.p2); }},
    {"ShowHelp", In::Main, "definition; all", "Shows its first note, or with a second parameter its help",
     [](MainCall& call) { call.owner.showHelp(call.p1, call.p2.isEmpty()); }},
    {"FormDetails", In::Main, "number of a definition", "Shows its design details and keys",
     [](Call& call) { TFrmShowDetail().ShowForm(call.p1.toInt()); }},
    {"ReportWizard", In::Main, "number of a definition", "Opens the report designer on what it prints",
     [](Call& call) { showReportDesigner(call.p1.toInt()); }},
    {"StartMenu", In::Main, "", "Opens the start menu", [](MainCall& call) { call.owner.popUpStartMenu(); }},
    {"SettingButtom2", In::Main, "",
     "Lays the tiles out in groups, by the options WidthButton, HeightButton and WidthPanel",
     [](MainCall& call) { call.owner.board()->groupTiles(); }},
    {"RefreshCaption", In::Main, "", "Shows company and fiscal year again",
     [](MainCall& call) { call.owner.updateCaption(); }},
    {"DelCompany", In::Main, "", "Deletes the books of a company or year, for a supervisor's password",
     [](Call&) { showDeleteCompanyWindow(); }},
    {"Optimize", In::Main, "", "Lets a supervisor rid the main catalog of the definitions that nobody can reach",
     optimise},
    {"Skin", In::Main, "", "Nothing: the look follows the desktop", [](Call&) {}},
    {"DrawPanelMenu", In::Main, "", "Nothing", [](Call&) {}},
};

// Says which parts of which company to list. SelYear and SelectYear share kind 1: the first takes
// the company's code from its parameter, the second from the row under the cursor.
struct PartsRule {
    int kind;                  // Company.ComType
    bool ofParameter = false;  // false: parts of the company under the cursor
};

void listParts(ListCall& call, const PartsRule& rule) {
    call.owner.listParts(rule.kind, rule.ofParameter ? call.p1 : call.owner.currentCode());
}

// The list is read again once ShowObject() has returned, whatever came of the wizard, so that a
// new company or year can show up.
void addByWizard(ListCall& call, const QString& page) {
    ShowObject(QStringLiteral("Wizard"), page);
    call.owner.listCompanies();
}

constexpr int pageRows = 14;  // the most that the list shows

// One function serves six commands, which differ only in the bound number: 1 and -1 for a row, 14
// and -14 for a page. The first and last row are asked for with INT_MIN and INT_MAX, so moveBy()
// must limit the step to the list; added to a row number as it is, INT_MAX would overflow from row
// 1 on.
void moveCursor(ListCall& call, const int& rows) {
    call.owner.moveBy(rows);
}

void openDefinition(ListCall& call) {
    // The list finishes before the definition opens. The parameters are read after that, so
    // finish() must leave this call alive.
    call.owner.finish(QDialog::Accepted);
    ShowObject(call.p1, call.p2, call.p3);
}

// Rows with with() bind a fixed value to a shared function, so a further kind of part needs only a
// row with its number. These functions take a ListCall and thus work only for the window of the
// company list.
const Command companyListCommands[] = {
    {"Close", In::Companies, "", "Closes the list", [](ListCall& call) { call.owner.finish(QDialog::Rejected); }},
    {"DownRow", In::Companies, "", "Goes to the next row", with(moveCursor, 1)},
    {"UpRow", In::Companies, "", "Goes to the row before", with(moveCursor, -1)},
    {"Pgdown", In::Companies, "", "Goes a page down", with(moveCursor, pageRows)},
    {"PgUp", In::Companies, "", "Goes a page up", with(moveCursor, -pageRows)},
    {"FirstRow", In::Companies, "", "Goes to the first row", with(moveCursor, INT_MIN)},
    {"EndRow", In::Companies, "", "Goes to the last row", with(moveCursor, INT_MAX)},
    {"FillCompany", In::Companies, "", "Lists the companies", [](ListCall& call) { call.owner.listCompanies(); }},
    {"DrawMenu", In::Companies, "definition",
     "Offers the entries of its own menu; a chosen company opens the definition",
     [](ListCall& call) { call.owner.drawMenu(call.p1); }},
    {"FillData", In::Companies, "statement; name field; code field", "Lists the rows of a statement",
     [](ListCall& call) { call.owner.fillData(call.p1, call.p2, call.p3); }},
    {"AddCompany", In::Companies, "", "Opens the wizard for a new company", with(addByWizard, "AddCompany")},
    {"AddYear", In::Companies, "", "Opens the wizard for a new fiscal year", with(addByWizard, "AddYear")},
    {"SelYear", In::Companies, "company", "Lists its fiscal years", with(listParts, {.kind = 1, .ofParameter = true})},
    {"SelectYear", In::Companies, "", "Lists the chosen company's fiscal years", with(listParts, {.kind = 1})},
    {"SelectAnbar", In::Companies, "", "Lists the chosen company's stores", with(listParts, {.kind = 2})},
    {"SelectAmval", In::Companies, "", "Lists the chosen company's registers of assets", with(listParts, {.kind = 3})},
    {"SelectPayRoll", In::Companies, "", "Lists the chosen company's payrolls", with(listParts, {.kind = 4})},
    {"OpenData", In::Companies, "", "Opens the chosen company", [](ListCall& call) { call.owner.openData(); }},
    {"ShowObject", In::Companies, "definition; option; second option", "Closes the list and opens the definition",
     openDefinition},
};

}  // namespace

const CommandTable& shellCommands() {
    // The table is built at the first call and then stays, so every caller gets the same one and
    // no other file's start-up order matters.
    static const CommandTable table(
        "Main window", In::Main | In::Companies,
        {{"Program and company", mainCommands}, {"List of companies and menus", companyListCommands}});
    return table;
}

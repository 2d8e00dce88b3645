// Walking through the tree of codes, down and up, and picking a row for whoever opened the browser.
#include "actions/engines/codes/CodeWrites.h"
#include "actions/engines/codes/FirstChild.h"
#include "actions/engines/rows/Column.h"
#include "catalog/Options.h"
#include "forms/accounts/commands/RelationTicks.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// Digits of other scripts are made Latin first. Empty text, letters and numbers beyond the range
// of int give nullopt, which callers can tell from a real 0.
std::optional<int> wholeNumber(const QString& text) {
    bool isNumber = false;
    const int number = latinDigits(text).toInt(&isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

// A number typed into a document that is no code yet: the codes that begin with it, or "not found" as for any text.
void findTypedNumber(const BrowserCall& call, const QString& number) {
    CodeList& list = call.list;
    if (!call.form.openedFor.SubjectSearchActive || !list.NotFoundCode || list.table.contains(number)) return;
    // The rows come from a search now and no longer from one parent.
    list.ParentCode.clear();
    list.SearchFromSanad = number;
    list.FoundInf = list.searchLine(number);
}

// What sets the variants of ShowSubject apart; the defaults are those of the browser.
struct OpeningRule {
    bool allWhenTopIsEmpty = true;  // a code without a level shows all codes if the top level is empty
    bool servesDocuments = true;    // knows select lists, the rights for picking and the balances of its rows
};

// Takes one of three ways by the first parameter: nothing lists the top level, a whole number
// lists the children of that code, and anything else is searched as text.
void showLevelOrSearch(BrowserCall& call, const OpeningRule& rule) {
    CodeList& list = call.list;
    list.SearchFromSanad.clear();
    // The exchange empties the parameter, so a select list is never read as a level: "^A,B" sets
    // SelectFieldGrid to "A,B" and leaves Tolevel at 0.
    if (rule.servesDocuments && call.p3.startsWith(u'^')) list.SelectFieldGrid = std::exchange(call.p3, {}).mid(1);
    const std::optional<int> level = wholeNumber(call.p3);
    call.state.Tolevel = level.value_or(0);
    const bool forDocument = rule.servesDocuments && optionIs(u"SrchAll", u"on") && documentWindowShows();
    const CodeRight right = forDocument ? CodeRight::Pick : CodeRight::See;

    const QString code = latinDigits(call.p1).trimmed();
    if (code.isEmpty())
        list.ShowChildSubject(topCode, {right, !forDocument});
    else if (wholeNumber(code)) {
        // `level` is an optional, so a typed 0 counts as a given level here, although Tolevel is 0
        // in both cases.
        list.ShowChildSubject(code, {right, !forDocument && (level || rule.allWhenTopIsEmpty)});
        findTypedNumber(call, code);
    } else
        list.SearchSubjectText(call.p1, right);

    if (!rule.servesDocuments) return;
    // Only now are there rows whose balances can be split into sides.
    if (call.form.OnEdit.EventName == u"RefreshMondeh") call.run("BeroozP");
    if (call.form.OnEdit.EventName == u"RefreshAfg") call.run("BeroozPAfg");
}

// The numbers behind the named options are added up: with 2 and 3 behind A and B, "A+B" shows
// codes of length 5. A "^" without any "+" gives a condition that no row meets.
void chooseView(BrowserCall& call) {
    CodeList& list = call.list;
    list.view = call.p1.trimmed().isEmpty() ? CodeList::View::AllCodes : CodeList::View::OneLevel;
    int length = 0;
    for (const QString& option : itemsOf(call.p1, u"+")) length += optionNumber(option);
    const bool none = call.p1.contains(u'^') && !call.p1.contains(u'+');
    list.ShowLevelKhas = none ? QStringLiteral("1=2") : sql("Len(%i)=%n", list.table.codeField(), length);
}

// Decides between going down and picking. While rows can be picked, only groups above Tolevel
// open, and 0 sets no limit: with Tolevel 2 a group on level 1 opens, and one on level 2 is
// picked. Otherwise each row above the last level opens, even without children, and nothing is
// picked. A code without a level does nothing.
void pickOrOpen(const BrowserCall& call, const QString& code) {
    const CodedTable& table = call.list.table;
    const int level = code.isEmpty() ? -1 : table.levelOf(code);
    if (level < 0) return;
    const BrowserState& state = call.state;
    // A newcomer's goods stand in groups that are still empty: one of them would be sold in place of its first item.
    const bool mayHold = level < table.levelCount() - 1,
               isGroup = table.hasChildren(code) || (mayHold && awaitsGoods(table, code)),
               opens = state.CanSelect ? (state.Tolevel == 0 || level < state.Tolevel) && isGroup : mayHold;
    if (opens)
        call.openLevel(code);
    else if (state.CanSelect)
        call.view.pickRow();
}

void selectRow(BrowserCall& call) {
    const QString tickColumn = call.p2.trimmed();
    // The tick and the cell Relation belong to the current row, so both are dealt with before
    // pickOrOpen may list another level. The linked codes are read afterwards, from the rows then
    // on show.
    if (!tickColumn.isEmpty()) storeTickOfRow(call, tickColumn);
    call.state.FlagRelation = !call.cell(u"Relation").isEmpty();
    pickOrOpen(call, call.cell(call.p1));
    if (!tickColumn.isEmpty()) call.state.linkedCodes = linkedCodesOf(call.grid(), call.list);
}

void goUp(BrowserCall& call) {
    const QString left = call.list.ParentCode, tickColumn = call.p2.trimmed();
    call.state.FlagRelation = false;
    // Here is the upper end. If a search text is still there, the first Cancel returns to the
    // level at which the browser began; only without one can the window close, and only if the
    // option allows it.
    if (left == call.state.BaseCode || left == topCode) {
        if (!call.view.searchText().trimmed().isEmpty()) return call.openLevel(call.state.BaseCode);
        if (optionIs(u"EscHotKey", u"فعال")) call.window.closeWindow();
        return;
    }
    // Has to come before openLevel, which replaces the rows that hold the ticks.
    if (!tickColumn.isEmpty()) storeTicksOfLevel(call, tickColumn);
    mendChildCount(call.list.table.stored(), left);
    // The parameter 1100 is itself the code to go to, whatever the parent is. A code without a
    // parent leads back to BaseCode.
    const QString above = call.p3 == u"1100" ? call.p3 : call.list.table.parentOf(left);
    call.openLevel(above.isEmpty() ? call.state.BaseCode : above);
    // Puts the user back on the code whose children were just on show.
    call.list.goTo(left);
    if (!tickColumn.isEmpty()) call.state.linkedCodes = linkedCodesOf(call.grid(), call.list);
}

// What was added meanwhile is what the user came back for: the next Enter takes it.
void listAgain(BrowserCall& call) {
    CodeList& list = call.list;
    const QString left = list.currentCode();
    // New rows are recognized by comparing codes, so the old ones are collected before the listing
    // replaces them. The current code is read early for the same reason.
    QSet<QString> known;
    for (const int row : call.grid().dataRows()) known << list.codeAt(row);
    call.listAgain(list.currentParent());
    list.goTo(left);
    for (const int row : call.grid().dataRows()) {
        if (known.contains(list.codeAt(row))) continue;
        // Each new row takes the cursor in turn, so with several the last one keeps it. With none
        // it stays where goTo put it.
        call.grid().placeCursor(1, row);
        call.view.focusRows();
    }
}

void collectTicked(Call& call) {
    const Column tick = Column::byName(call.grid(), u"Selected"), value = Column::byName(call.grid(), call.p1);
    // Each value is followed by a comma, the last one too: "12,15,". The values are added to what
    // the result already holds.
    for (const int row : call.grid().dataRows())
        if (!tick.text(row).isEmpty()) call.result += value.text(row) + u',';
}

}  // namespace

// The parameters between the semicolons are p1, p2 and p3 in this order. ShowSubject stands here
// twice, once for each window; in the picker a "^" has no special meaning and no balances are
// split afterwards.
extern const Commands codeLevelCommands = {
    {"ShowSubject", In::Browser, "code or text; code field; level at which rows are picked, or ^select list",
     "Lists the children of a code (none: the top level), or the rows that a text finds", with(showLevelOrSearch, {})},
    {"ShowSubject", In::Picker, "code or text; code field; level",
     "Lists the children of a code (none: the top level), or the rows that a text finds",
     with(showLevelOrSearch, {.servesDocuments = false})},
    {"ShowSubjectWS", In::Browser, "code or text; code field; level, or ^select list",
     "Lists the children of a code, or the rows that a text finds; the code 0 without children lists nothing",
     with(showLevelOrSearch, {.allWhenTopIsEmpty = false})},
    {"ShowAllCode", BrowserAndPicker, "options with the widths of levels, joined by +",
     "The next listings show the codes of that length; without a parameter, all codes", chooseView},
    {"SortFirst", BrowserAndPicker, "on", "The window sorts its rows by their one sort column when it opens",
     [](BrowserCall& call) { call.state.FlagSortFirst = call.p1.toLower() == u"on"; }},
    {"SelectSubject", In::Browser, "code field; tick column of links",
     "Picks the current row, or lists its children; its tick is stored first", selectRow},
    {"SelectSubjectWS", In::Browser, "code field; tick column of links",
     "Picks the current row, or lists its children; its tick is stored first", selectRow},
    {"Cancel", In::Browser, "code field; tick column of links; 1100",
     "Stores the ticks and goes one level up; on the level at which it was opened the window closes", goUp},
    {"ListAgain", In::Browser, "",
     "Repeats the last search, or lists the level on show anew, and goes to a code that wasn't there before",
     listAgain},
    {"SelectRow", In::Browser, "field", "The result is that cell of the current row",
     [](BrowserCall& call) { call.result = call.cell(call.p1); }},
    {"Selected", In::Browser, "column", "Adds that cell of each ticked row and a comma to the result", collectTicked},
};

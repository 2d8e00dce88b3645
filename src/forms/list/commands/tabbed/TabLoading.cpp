// Loads the tabbed list and runs its scripts. The tab on show has the statement; without tabs the script gives it.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "forms/list/commands/loading/Reports.h"
#include "forms/list/commands/tabbed/RecordChanges.h"
#include "forms/list/engines/ListLoaders.h"
#include "forms/list/engines/ListStatement.h"
#include "forms/list/tabbed/TabbedCall.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

void chooseStatement(TabbedCall& call) {
    const QString given = call.p1.trimmed();
    // Goes on in two cases: tabs and no statement given, or no tabs and a statement given. In the
    // others nothing is built, and the caller's reload works with the statement from before.
    if (call.host.hasTabs() != given.isEmpty()) return;
    // The expanded text is kept as the tab's own, so that askTabFilter can later narrow the same
    // statement.
    if (!given.isEmpty()) call.host.tabText() = call.form.ExpandSqlText(given, true).trimmed();
    BuildSqlCommandRam(call.form, call.state, call.tabs, call.host.tabText());
}

void loadRows(TabbedCall& call) {
    // askTabFilter reads this later to reload the same kind of rows.
    call.tabs.showsRecords = false;
    chooseStatement(call);
    call.host.reloadRows();
}

void loadRecords(TabbedCall& call) {
    // DSFlag makes a later FillGrid load records, too. loadRows resets only showsRecords, so plain
    // rows in between don't change that.
    call.tabs.DSFlag = call.tabs.showsRecords = true;
    chooseStatement(call);
    call.host.reloadRecords();
}

void loadByFilter(TabbedCall& call) {
    ListState& state = call.state;
    state.RDataBreak = false;
    call.tabs.showsRecords = call.tabs.DSFlag;
    // Without DSFlag the definition's table is loaded through FillGrid. Either way the condition
    // is the one that askListFilter has stored, so ShowFilter has to run first to renew it.
    if (!call.tabs.DSFlag) return FillGrid(call, state.SqlCommandFilter, call.tabs.descending);
    state.LastObjectID = call.form.ObjectId;
    state.SqlCommandRam = listStatement(call, {state.SqlCommandFilter}, call.tabs.descending);
    call.host.reloadRecords();
}

QString askCondition(TabbedCall& call) {
    // Cleared first so that an earlier result can't be taken for the condition.
    call.result.clear();
    askFilter(call);
    // The title keeps its old words when the filter is cancelled.
    if (scriptState().ListActionsEnabled) call.state.titleValues = call.form.filter.words;
    // Only the part before the first carriage return is the condition: "Id>5\rmore" gives "Id>5".
    return call.result.section(u'\r', 0, 0).trimmed();
}

void askListFilter(TabbedCall& call) {
    // An empty condition is accepted here and doesn't stop the script, unlike in askTabFilter.
    call.state.SqlCommandFilter = askCondition(call);
}

void askTabFilter(TabbedCall& call) {
    const QString condition = askCondition(call);
    if (condition.isEmpty() || !scriptState().ListActionsEnabled) return call.stop();
    call.state.LastObjectID = call.form.ObjectId;
    BuildSqlCommandRam(call.form, call.state, call.tabs, call.host.tabText(), condition);
    // With tabs only the statement is prepared; a later step has to load it.
    if (call.host.hasTabs()) return;
    call.tabs.showsRecords ? call.host.reloadRecords() : call.host.reloadRows();
}

// Both callers clear RefreshAdoV before they run their steps, so if it is set here, something
// during the run asked for the records to be read again. Otherwise reading the history is enough,
// and that needs open records.
void showChanges(TabbedCall& call) {
    if (call.tabs.RefreshAdoV)
        call.host.reloadRecords();
    else if (call.records.isOpen())
        call.host.ShowHistory();
}

void runTabReport(TabbedCall& call) {
    // Forgets the place in the history, so that GoRecNoR goes to the last operation unless a step
    // remembers another.
    call.tabs.RecNoVarR = 0;
    call.tabs.RefreshAdoV = call.state.TableIsEmpty = false;
    call.state.RDataBreak = call.records.isOpen();
    // The pointer lets the condition of a step Where outlive this run in the tab's state.
    runReport(call, {.keepsWhere = &call.tabs.ShartWhere, .takesPickersAnswer = true});
    showChanges(call);
}

// A stop ends the steps of its record; the next one runs whole.
void runForTickedRecords(TabbedCall& call) {
    const Steps steps = assignmentSteps(call.p1);
    const auto run = [&] { runScript(call.window, steps, listScripts, call.result); };
    // A guard, so that CallSave returns to 0 even if a step throws.
    const auto ending = qScopeGuard([&] { call.tabs.CallSave = 0; });
    call.tabs.CallSave = call.tabs.RecNoVarR = 0;
    call.tabs.RefreshAdoV = false;
    call.tabs.refusedCheques.clear();
    const int row = call.records.row();
    bool anyTicked = false;
    {
        // Tells stopWithoutNumber to collect refusals instead of showing each. The block ends
        // before the run without ticks, so a refusal there is shown at once.
        const QScopedValueRollback walking(call.tabs.walksRecords, true);
        anyTicked = call.records.forTicked([&](int ticked) {
            // Taken before the steps run, because they may delete the record or read the list
            // again.
            const int id = call.records.rowId();
            // The steps may use the history, so it must be that of the record now reached.
            call.host.ShowHistory();
            run();
            // The tick goes only if the same record still stands in this row. If the steps deleted
            // row 3, the next record has moved up into it and must keep its own tick.
            if (ticked <= call.records.count() && call.grid().rowId(ticked) == id) call.records.tick(ticked, false);
        });
    }
    if (anyTicked)
        call.records.goTo(row <= call.records.count() ? row : 1);
    else
        run();
    tellRefusedCheques(call);
    call.form.ActionActive = true;
    showChanges(call);
}

void askBeforeGoingOn(Call& call) {
    // A blank parameter asks the standard question about deleting.
    const QString question = call.p1.trimmed().isEmpty() ? messageText(messages::deleteQuestion) : call.p1;
    // The answer itself is the switch: No turns the list's actions off, which is what stops the
    // script.
    scriptState().ListActionsEnabled = confirm(question, messageText(messages::attention));
}

void tickAll(TabbedCall& call, const bool& on) {
    // Rows count from 1, so the last one is count() itself.
    for (int row = 1; row <= call.records.count(); ++row) call.records.tick(row, on);
}

// Shared by ShowFilter and ShowFilterInner, which take the same items.
constexpr const char* filterItems = "[fixed condition][, offers the balance ticks][, None]";

}  // namespace

extern const Commands tabbedLoadingCommands = {
    {"FillGrid", In::TabbedList, "", "Loads the definition's table under the filter: the memory table, or the records",
     loadByFilter},
    {"FillSGrid", In::TabbedList, "[statement]", "Loads the tab's statement, or without tabs this one, as plain rows",
     loadRows},
    {"FillDSGrid", In::TabbedList, "[statement]",
     "Loads the tab's statement, or without tabs this one, as records, which scripts can change", loadRecords},
    {"RefreshGrid", In::TabbedList, "", "Runs the last statement again, into plain rows",
     [](TabbedCall& call) { call.host.reloadRows(); }},
    {"RefreshAdo", In::TabbedList, "", "Reads the records again; the cursor keeps its place",
     [](TabbedCall& call) { call.host.reloadRecords(); }},
    {"ShowFilter", In::TabbedList, filterItems, "Asks the filter for FillGrid; stops the script when it is cancelled",
     askListFilter},
    {"ShowFilterInner", In::TabbedList, filterItems,
     "Asks the filter and narrows the tab's statement by it; without tabs the list is loaded, too", askTabFilter},
    {"Execute", In::TabbedList, "lines of name=parameter",
     "Runs a report as the other lists do; its step Where then holds on every tab", runTabReport},
    {"ExecuteSelect", In::TabbedList, "lines of name=parameter",
     "Runs the lines for each ticked record, or without ticks for the current one", runForTickedRecords},
    {"QueDel", In::TabbedList, "[question]", "Asks, and stops the script unless the answer is Yes", askBeforeGoingOn},
    {"SelectAllAdo", In::TabbedList, "", "Ticks every record", with(tickAll, true)},
    {"DeSelectAllAdo", In::TabbedList, "", "Takes every record's tick away", with(tickAll, false)},
    {"FirstSearchAllAdo", In::TabbedList, "",
     "Asks for a text and goes to the first cell of any column that holds it; the result is the text",
     [](Call& call) { call.result = call.run(QStringLiteral("FirstSearchAll")); }},
    {"NextSearchAllAdo", In::TabbedList, "", "Goes to the next cell that holds the text of the last search",
     [](Call& call) { call.run(QStringLiteral("NextSearchAll")); }},
    {"PrevSearchAllAdo", In::TabbedList, "", "Goes to the cell before that holds the text of the last search",
     [](Call& call) { call.run(QStringLiteral("PrevSearchAll")); }},
};

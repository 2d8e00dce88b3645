// The run of a report: its steps up to the filter once, the others once for each page that the filter answers. A page
// is on show during its step "ShowModal"; the keys of the list choose the page that follows.
#include "forms/list/commands/loading/Reports.h"

#include "actions/Command.h"
#include "actions/engines/loading/PagedRun.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/Options.h"
#include "forms/list/ListRows.h"
#include "posting/BookChanges.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QWidget>

namespace {

// Runs a report as one script in two parts: the first steps once, then the page steps for each
// condition that the filter answers. runReport resets the state and gives runPages its callbacks;
// runPage loads a page, and preparePage decides at ShowModal whether it is shown, printed or
// passed over. PageMoror brings back the reader's choice of the next page. runPage also keeps a
// snapshot of the page, its filter and the variables, from which loadAgain can later fetch the
// same rows. endRun resets the script flags after either kind of run.
constexpr int noMorePages = -2;
constexpr int abovePanel = 3;  // RowTops of a column that shows beside the filter's values

// Both hold the same values but must stay two objects: showModal and showPageAsItIs compare the
// address of pageSteps with the running script to learn whether a report's page is being run.
const ScriptPolicy firstSteps{.stopsByContinue = true, .stopsByListGate = true}, pageSteps = firstSteps;

constexpr Phrase nothingToShow{u"کاربر محترم: جهت گزارش فوق عملیاتی وجود ندارد",
                               u"Dear User: there is no operation for this report", u"لا توجد عمليات لهذا التقرير"};

// "UserControl", or a "-" behind a condition, leaves the rows that the user's profile may see.
QString readWhere(const ListCall& call, const ReportRule& rule, const QString& text) {
    const QString allowed = sql("O%nS=1", session().CurrentUserProfile);
    // The caller gets the expanded condition as well as the run, and neither a dash nor
    // "UserControl" has a special meaning here.
    if (rule.keepsWhere) return *rule.keepsWhere = call.form.ExpandSqlText(text, false);
    // Everything from the first dash on is dropped. For profile 3, "A=1 Or B=2-" becomes (A=1 Or
    // B=2) And (O3S=1); without the brackets the Or would get round the profile's limit.
    if (text.contains(u'-'))
        return sql("(%c) And (%c)", call.form.ExpandSqlText(text.section(u'-', 0, 0), true), allowed);
    if (text == u"UserControl") return allowed;
    return text == u"[NewSql]" ? scriptState().NewSqlText : call.form.ExpandSqlText(text, true);
}

// The steps behind the one that opens the list wait until it is closed.
LoadedPage loadedPage(const ListCall& call, FilterPage page) {
    const auto shows = [](const Step& step) {
        return sameName(step.name, u"ShowModal") || sameName(step.name, u"ShowForm");
    };
    const auto first = std::ranges::find_if(page.steps, shows);
    // `page` is a copy, so the steps are cut from the snapshot and not from the run in progress.
    // They run once the window closes; a reload while it is open must not run them early.
    if (!call.window.widget()->isVisible() && first != page.steps.end()) page.steps.erase(first + 1, page.steps.end());
    // A reload is for the screen: with output 0 preparePage shows the page and doesn't print it a
    // second time.
    page.output = 0;
    return {page, call.form.filter, GlobalVariables()};
}

PageTurn runPage(ListCall& call, const FilterPage& page) {
    ListState& state = call.state;
    // Taken before any step runs, since the steps may change the filter and the variables that the
    // snapshot has to hold.
    state.loadedPage = loadedPage(call, page);
    const QScopedValueRollback loads(state.loadsPage, true);
    state.SqlCommand2 = call.form.filter.PageSqlCommand;
    state.SqlCommandFilter = page.condition;
    state.ownCondition.clear();
    state.titleValues = page.titleValues;
    state.Output = page.output;
    state.PageWasEmpty = false;
    call.list.rowsReplaced();
    emptyGrid(call.grid());
    QString ignored;
    // An empty page stops its script too, but that must not end the report; PageWasEmpty tells the
    // two apart.
    if (!runScript(call.window, page.steps, pageSteps, ignored) && !state.PageWasEmpty) return PageTurn::End;
    // Reset while it is read, so that one key press doesn't steer the following page as well. 0
    // goes onward, a positive number to the next page, -1 to the previous one, and -2 ends the
    // run.
    const int way = std::exchange(state.PageMoror, 0);
    if (way == noMorePages) return PageTurn::End;
    return way == 0 ? PageTurn::Onward : way > 0 ? PageTurn::NextOrFirst : PageTurn::PreviousOrLast;
}

// The flags are shared by all scripts. Left at false by a page that stopped, they would also hold
// up the script that goes on after the report.
void endRun() {
    scriptState().ScriptContinue = scriptState().ListActionsEnabled = true;
    scriptState().PendingOrderBy.clear();
    forgetPendingLoad();
}

// Loads the page again, with the variables of its first loading. Variables that the page computes stay; the running
// script finds all others unchanged.
void loadAgain(ListCall& call) {
    // A copy, because runPage overwrites state.loadedPage while it still reads the page it was
    // given.
    const LoadedPage loaded = *call.state.loadedPage;
    TDualList& variables = GlobalVariables();
    TDualList afterwards = std::exchange(variables, loaded.variables);
    // Declared before `ending` and so destroyed after it: endRun first sets both flags to true,
    // then these give the running script its own values back.
    const QScopedValueRollback goesOn(scriptState().ScriptContinue, true), gate(scriptState().ListActionsEnabled, true);
    const auto ending = qScopeGuard([&] {
        for (const TDualItem& item : std::as_const(variables)) {
            // Only what the page itself changed is carried over. If X was 5 at the first loading
            // and is 7 now, it stays 7 when the page leaves it at 5, and becomes 6 when the page
            // computes 6.
            if (item.Value == loaded.variables.ByName(item.Name)) continue;
            TDualItem* known = afterwards.ItemByName(item.Name);
            (known ? *known : afterwards.Add()) = item;
        }
        variables = afterwards;
        endRun();
    });
    // Has to precede runPage, which reads PageSqlCommand from the form's filter and stores that
    // filter in the new snapshot.
    call.form.filter = loaded.filter;
    runPage(call, loaded.page);
}

}  // namespace

void openFromList(ListCall& call, const std::function<void()>& open) {
    // bookChanges is compared before and after, so a window in which nothing was changed costs no
    // reload.
    const int before = bookChanges;
    open();
    if (bookChanges != before) call.list.replaceRows([&] { loadAgain(call); });
}

void renewRows(ListCall& call) {
    call.list.renewRows([&] { loadAgain(call); });
}

void runReport(ListCall& call, const ReportRule& rule) {
    ListState& state = call.state;
    state.PageMoror = state.Flag2Here = 0;
    state.SelRow = 1;
    state.SqlCommandFilterP = state.SqlCommand2 = {};
    FilterAnswer& filter = call.form.filter;
    filter.PageSqlCommand = filter.FilterBeforeCondition = filter.FilterUpperDate = {};
    filter.FilterPageConditions.clear();
    forgetPendingLoad();
    // Set up before the pages run, so the flags are also reset when a step throws.
    const auto ending = qScopeGuard(endRun);

    runPages(call, {.firstLines = firstSteps,
                    .picksForAnyLevel = true,
                    .picksForSecondDetail = true,
                    .takesPickersAnswer = rule.takesPickersAnswer,
                    .readWhere = [&](const QString& text) { return readWhere(call, rule, text); },
                    .runPage = [&](const FilterPage& page) { return runPage(call, page); }});
    call.result = QStringLiteral("Nothing");
}

void askFilter(ListCall& call) {
    ListState& state = call.state;
    call.form.filter.FilterStartDate.clear();
    state.TableIsEmpty = state.appendsRows = false;
    scriptState().ScriptContinue = true;
    const auto pages = askPages(call, call.grid(), state.FirstCaption, call.form.ObjectId != state.LastObjectID);
    state.filterCancelled = !pages;
    // The script can read "1" for an answered filter and "0" for a cancelled one.
    call.setValue(QStringLiteral("Variable.SetFlag"), QString::number(pages.has_value()));
    if (!pages) call.stopAll();
    call.result = pageLines(pages.value_or(cancelledPages));
}

namespace {

void addValuesOfFirstRow(ListCall& call) {
    GridTable& grid = call.grid();
    for (int index = 1; index < grid.columnCount(); ++index) {
        TZyColumn& column = grid.column(index);
        // Takes the value from data row 1 as the column's default and adds it to the title. The
        // grid must therefore be filled before, and the title composed after.
        if (column.RowTops() != abovePanel) continue;
        column.Default = grid.cell(index, 1);
        call.state.titleValues.append({column.Title, column.FieldName, editorText(column, column.Default)});
    }
}

// Prepares a page before it is shown. False: it won't be shown, since it is empty or was printed.
bool preparePage(ListCall& call) {
    ListState& state = call.state;
    state.appendsRows = false;
    if (call.p1.trimmed().toLower() == u"show") state.ShowFormAnalyze = true;
    // "show" lets an empty page through by way of ShowFormAnalyze; without it, either sign of
    // emptiness is enough to pass the page over.
    if ((state.TableIsEmpty || dataRowCount(call.active()) == 0) && !state.ShowFormAnalyze) {
        if (state.ShowAlert && call.form.openedFor.ShowObjectMode != u"MoveAsnad") ShowAlert(nothingToShow);
        // Has to be set along with the stop, or runPage would take it for the end of the report.
        state.PageWasEmpty = true;
        call.stop();
        return false;
    }
    // Leaves before the memory table is moved, so the grid is shown as the steps have made it,
    // without a new title or printing.
    if (call.p1 == u"Nothing") return true;
    if (!state.RDataBreak) moveMemoryToGrid(call);
    addValuesOfFirstRow(call);
    call.list.composeTitle();
    if (state.Output == 0) return true;
    call.grid().updateTotals();
    call.window.refreshEditors();
    call.run(QStringLiteral("Print"), call.form.PrintName, state.Output == 2 ? QStringLiteral("Print") : QString());
    return false;
}

void showModal(ListCall& call) {
    // Outside a report's page nothing is prepared and the list simply opens. With "none" the page
    // is still prepared, but no window follows.
    if (call.window.runningScript == &pageSteps && !preparePage(call)) return;
    call.grid().updateTotals();
    if (call.p1.trimmed().toLower() == u"none") return;
    call.list.showList(optionIs(u"FactorFNormal", u"on"));
}

void showPageAsItIs(ListCall& call) {
    if (call.window.runningScript == &pageSteps) call.list.showList(false);
}

void askToGoOn(ListCall& call) {
    const QString word = call.p1.trimmed().toLower();
    // The question is put only for a text other than "on" and "off"; the text itself is the
    // question.
    scriptState().ListActionsEnabled = word == u"on" || (word != u"off" && confirm(call.p1));
}

}  // namespace

extern const Commands listReportCommands = {
    {"Execute", In::PlainLists, "lines of name=parameter",
     "Runs a report: the steps up to ShowFilter once, the others for each page of the filter", with(runReport, {})},
    {"ShowFilter", In::PlainLists, "[fixed condition][, offers the balance ticks][, None]",
     "Asks the filter and answers its conditions, one a page; stops the script when it is cancelled", askFilter},
    {"ShowModal", In::Lists, "nothing, none, show or Nothing",
     "Shows the list until it is closed; in a report an empty page is passed over, unless \"show\"", showModal},
    {"ShowForm", In::Lists, "", "In a report, shows the grid as it is", showPageAsItIs},
    {"RefreshQ", In::Lists, "on, off or a question", "Lets the script go on, stops it, or asks which", askToGoOn},
};

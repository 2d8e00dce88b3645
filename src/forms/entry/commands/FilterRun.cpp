// A load by the filter: the lines up to "ShowFilter" once, the others once for each condition that the filter answers.
// The rows of a condition are on show during its line "ShowModal".
#include "actions/Command.h"
#include "actions/engines/loading/PagedRun.h"
#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/rows/BulkWrite.h"
#include "dialogs/WaitNotices.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/engines/EntrySave.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

const ScriptPolicy unstoppable{};
constexpr Phrase attention{u"توجه", u"Attention", u"تنبيه"},
    noRows{u"عملیاتی موجود نمی باشد", u"There are no entries", u"لا توجد عمليات"};

struct FilterRunRule {
    bool tellsWhenEmpty = false;
    bool forgetsPendingLoad = false;
    bool picksForSecondDetail = true;
};

void foundNothing(const EntryCall& call, const FilterRunRule& rule) {
    call.state.ShowModalOff = true;
    if (rule.tellsWhenEmpty && call.form.openedFor.ShowObjectMode != u"MoveAsnad")
        ShowDialogBox(attention, noRows, BoxIcon::Warning, BoxButtons::One);
}

// "ShowForm" shows the window without rows, too; as a command it would open the form designer.
Step stepOnPage(const EntryCall& call, const FilterPage& page, const Step& step) {
    if (step.name == u"ShowForm") return {"ShowModal"};
    if (step.name != u"ShowModal" || step.p1 == u"Nothing" || page.output == 0) return step;
    call.entry.composeTitle();
    call.grid().updateTotals();
    call.state.ShowModalOff = true;  // the rows were wanted on paper
    return {"Print", {}, page.output == 2 ? "Print" : ""};
}

void runPage(const EntryCall& call, const FilterRunRule& rule, const FilterPage& page) {
    call.state.SqlCommandFilter = page.condition;
    call.state.titleValues = page.titleValues;
    call.entry.composeTitle();  // the window may be on show already
    for (size_t index = 0; index < page.steps.size(); ++index) {
        const Step& step = page.steps[index];
        if (step.name.isEmpty()) continue;
        if (step.name == u"ShowModal" && dataRowCount(call.grid()) == 0) return foundNothing(call, rule);
        Steps alone(index);  // empty steps in front, so that an error names the right line
        alone.push_back(stepOnPage(call, page, step));
        QString ignored;
        runScript(call.window, alone, unstoppable, ignored);
    }
}

void loadByFilter(EntryCall& call, const FilterRunRule& rule) {
    EntryState& state = call.state;
    const bool opens = !call.grid().FirstShow;
    if (!opens && !state.RunFromAmalkerd && !mayDropChanges(call)) return;
    state.RunFromAmalkerd |= opens;
    state.ShowModalOff = false;
    state.Flag2Here = 0;
    state.SqlCommandFilterP = call.form.filter.FilterUpperDate = {};
    if (rule.forgetsPendingLoad) forgetPendingLoad();

    bool isFirst = true;
    const auto nextPage = [&](const FilterPage& page) {
        // A load without records keeps the rows, so those of the last filter would pass for its own.
        const bool ranBefore = !state.SqlCommandRam.isEmpty() && !call.grid().Modify;
        if (!std::exchange(isFirst, false) || ranBefore) emptyGrid(call.grid());
        runPage(call, rule, page);
        return PageTurn::Onward;
    };
    if (!runPages(
            call,
            {.firstLines = unstoppable, .picksForSecondDetail = rule.picksForSecondDetail, .runPage = nextPage})) {
        state.ShowModalOff = true;
        return;
    }
    closeWaitBoxes();
    if (rule.forgetsPendingLoad) forgetPendingLoad();
    scriptState().PendingOrderBy.clear();
    call.result = QStringLiteral("Nothing");
}

std::optional<QStringList> askFilter(const EntryCall& call) {
    EntryState& state = call.state;
    const bool isFirst = std::exchange(state.LastObjectID, call.form.ObjectId) != call.form.ObjectId;
    const auto pages = askPages(call, call.grid(), state.FirstCaption, isFirst);
    if (pages) {
        state.titleValues = call.form.filter.words;
        call.entry.composeTitle();
    }
    return pages;
}

void answerFilter(EntryCall& call) {
    call.result = pageLines(askFilter(call).value_or(cancelledPages));
}

QString anyOf(const QStringList& conditions) {
    if (std::ranges::any_of(conditions, limitsNothing)) return QStringLiteral("1=1");
    return u'(' + conditions.join(QStringLiteral(") Or (")) + u')';
}

// There is one load: it shows the rows of all pages, and brings forward the sums of all of them and of no other.
void keepFilter(EntryCall& call) {
    const auto pages = askFilter(call);
    call.state.SqlCommandFilter = anyOf(pages.value_or(cancelledPages));
    FilterAnswer& filter = call.form.filter;
    if (!pages)
        filter.FilterBeforeCondition.clear();
    else if (!limitsNothing(filter.FilterBeforeCondition))
        filter.FilterBeforeCondition =
            sql("(%c) And (%c)", anyOf(filter.FilterPageConditions), filter.FilterBeforeCondition);
}

constexpr const char* filterItems = "[fixed condition][, offers the balance ticks][, None]";

}  // namespace

extern const Commands entryFilterRunCommands = {
    {"ShowFilter", In::Entries, filterItems, "Asks the filter and answers its conditions, one a line", answerFilter},
    {"ShowFilterM", In::PlainEntries, filterItems, "Asks the filter and keeps its conditions for the next load",
     keepFilter},
    {"ExecuteFilter", In::Entry, "lines of name=parameter",
     "Runs the lines up to ShowFilter once, the others for each condition of the filter", with(loadByFilter, {})},
    {"ExecuteFilter", In::Picture | In::Entry2, "lines of name=parameter",
     "Runs the lines up to ShowFilter once, the others for each condition of the filter; says so when one finds "
     "no rows",
     with(loadByFilter, {.tellsWhenEmpty = true, .forgetsPendingLoad = true})},
    {"ExecuteFilter", In::TabbedEntry, "lines of name=parameter",
     "Runs the lines up to ShowFilter once, the others for each condition of the filter; one for the second "
     "detail account alone doesn't open the picker of Select",
     with(loadByFilter, {.tellsWhenEmpty = true, .forgetsPendingLoad = true, .picksForSecondDetail = false})},
};

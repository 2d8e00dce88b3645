// Commands that load the definition's table, and those that say what the next load shows with its rows. A condition
// stays in force: each further one narrows the rows more.
#include "actions/Command.h"
#include "actions/engines/loading/LoadWords.h"
#include "forms/entry/engines/EntryLoad.h"
#include "forms/frame/RowsLoading.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// A line "name=parameter" can hold no second "=", so conditions are written with ":".
void narrowFilter(const EntryCall& call, QString condition) {
    // A load without a condition leaves the filter of earlier ones in force.
    if (condition.isEmpty()) return;
    // Colons are replaced before the expansion, so a colon within a text that the expansion puts
    // in stays a colon.
    condition = call.form.ExpandSqlText(condition.replace(u':', u'=').remove(QChar(0)), false);
    QString& filter = call.state.SqlCommandFilter;
    // Both sides get parentheses, so an Or stays within its own condition: "A=1 Or B=2" followed
    // by "C=3" gives "(A=1 Or B=2) And (C=3)".
    filter = filter.trimmed().isEmpty() ? condition : sql("(%c) And (%c)", filter, condition);
}

// What the registered commands vary. The defaults load from the database and leave the script's
// result alone.
struct LoadRule {
    LoadedFrom source = LoadedFrom::Database;
    bool answersWhetherToShow = false;
};

void loadIntoGrid(EntryCall& call, const LoadRule& rule) {
    QString condition = call.p1, columns = call.p2;
    // The first parameter may hold the columns instead of a condition. It then takes the place of
    // the second parameter, and the condition becomes empty.
    if (condition.startsWith(u'^')) columns = std::exchange(condition, {});
    // Without a "^" the column list of an earlier load stays in the state.
    if (columns.startsWith(u'^')) call.state.SelectList = columns.mid(1).trimmed();
    condition = condition.trimmed();
    // OPCheck stands for a condition on the current user's profile: profile 3 gives O3S=1.
    narrowFilter(call, condition == u"OPCheck" ? sql("O%nS=1", session().CurrentUserProfile) : condition);
    // The state outlives the command, so this must be set before the load; a FillRGrid may have
    // left it true.
    call.state.RDataBreak = false;
    const bool found = FillSGrid(call, call.state.SqlCommandFilter, rule.source);
    if (rule.answersWhetherToShow) call.result = QLatin1String(found ? "ShowModal" : "NoShow");
}

// Shares the filter with loadIntoGrid, so conditions from either command narrow the loads of both.
void loadIntoWorkTable(EntryCall& call) {
    narrowFilter(call, call.p1.trimmed());
    call.state.RDataBreak = true;
    FillSGrid(call, call.state.SqlCommandFilter);
}

void loadCheques(EntryCall& call) {
    chooseCheques(call, call.state);
    // A column list left by an earlier FillSGrid must not apply to the cheques.
    call.state.SelectList.clear();
    FillSGrid(call, call.state.SqlCommandFilter);
}

// Loads nothing itself; it leaves items and a flag in the state for the next load. The flag is
// given as a member pointer, so one function serves three commands. ToHereAfg2 also takes back
// Flag2HereAfg, so that the balance per currency replaces the sums in the filter's currency.
void bringForward(EntryCall& call, int BroughtForward::* const& flag) {
    EntryState& state = call.state;
    readForwardItems(call.p1, state);
    if (flag == &BroughtForward::Flag2HereAfg2) state.Flag2HereAfg = 0;
    state.*flag = 1;
}

// Just the word "off" switches off; an empty parameter or another word counts as on.
bool isOff(const Call& call) {
    return sameName(call.p1.trimmed(), u"off");
}

constexpr const char* loadItems = "condition with : for =, OPCheck or ^columns; [^columns]";

}  // namespace

// FillSGrid stands here twice with the same handler. Which entry applies depends on the kind of
// form, and just the tabbed one answers whether to show the window.
extern const Commands entryLoadCommands = {
    {"FillSGrid", In::PlainEntries, loadItems, "Loads the definition's table into the grid", with(loadIntoGrid, {})},
    {"FillSGrid", In::TabbedEntry, loadItems,
     "Loads the definition's table into the grid; the result is ShowModal when rows came, else NoShow",
     with(loadIntoGrid, {.answersWhetherToShow = true})},
    {"FillSGridWS", In::Entry, loadItems, "Loads the grid from the remote copy of the books",
     with(loadIntoGrid, {.source = LoadedFrom::WebService})},
    {"FillRGrid", In::PlainEntries, "condition with : for =", "Loads the definition's table into the work table",
     loadIntoWorkTable},
    {"FillGridAx", In::Entry, "state[, column of the place[, issued cheques]]",
     "Shows the cheques whose last movement left them in a state; so do all later loads", loadCheques, twoPacked},

    {"ToHere", In::Entries, forwardItems, "The next load starts with the sums from before the period",
     with(bringForward, &BroughtForward::Flag2Here)},
    {"ToHereAfg", In::PlainEntries, forwardItems,
     "The next load starts with the sums from before the period, in the filter's currency",
     with(bringForward, &BroughtForward::Flag2HereAfg)},
    {"ToHereAfg2", In::Entry, forwardItems, "A load of voucher lines starts with the balance of each currency",
     with(bringForward, &BroughtForward::Flag2HereAfg2)},

    {"SubjectTitle", In::Entries, "off or on", "Whether a load looks for the titles of its account",
     [](EntryCall& call) { call.state.SubjectTitleView = !isOff(call); }},
    {"ShowDetail", In::Entries, "off or on", "Whether the titles of the account stand above rows of one account",
     [](EntryCall& call) { call.state.ShowDetail = call.state.ShowSubjectTitles = !isOff(call); }},
    {"ShowDate", In::Entries, "On, Short or Off", "Stamps the window and its print with time and user",
     [](EntryCall& call) { call.state.stamps = takeStamps(commaItems(call.p1)[0]); }},
};

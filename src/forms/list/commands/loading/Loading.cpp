// Commands that choose how a list is loaded, and load it. The mode stays until the next of them changes it.
#include "actions/Command.h"
#include "actions/engines/rows/SortRows.h"
#include "catalog/Options.h"
#include "forms/list/engines/ListLoaders.h"
#include "forms/list/engines/ListStatement.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

enum class Mode { Plain, Totals, Meters, Posts };

// Writes all four flags, so the modes exclude each other and nothing of the last one remains. It
// also undoes what the command RDataBreak or loadIntoGrid switched on, unless the new mode is
// Meters. Call it before FillGrid.
void setMode(ListState& state, Mode mode) {
    state.FlagTaraz = mode == Mode::Totals;
    state.FlagPost = mode == Mode::Posts;
    state.RDataBreak = state.FlagTHC = mode == Mode::Meters;
}

// Text of nothing but blanks becomes a null string; other text keeps its outer blanks.
QString unlessBlank(const QString& text) {
    return text.trimmed().isEmpty() ? QString() : text;
}

// The script's condition takes the place of the last one, and keeps to the page.
void narrowPage(ListCall& call, const QString& condition) {
    // A blank condition leaves the filter and ownCondition from before in force.
    if (condition.trimmed().isEmpty()) return;
    ListState& state = call.state;
    const QString expanded = call.form.ExpandSqlText(condition, true), page = state.SqlCommand2.trimmed();
    state.ownCondition = expanded;
    // Built from the page's condition and not from the present filter, so repeated loads don't
    // pile up conditions. With the page "StoreNo=2", the condition "AType=3" gives "(AType=3) And
    // (StoreNo=2)". The brackets keep an Or in either part from reaching into the other.
    state.SqlCommandFilter = limitsNothing(page) ? expanded : sql("(%c) And (%c)", expanded, state.SqlCommand2);
}

// The replacement works on the text, not on whole names: with the option on, "MaterialName2"
// becomes "FullName2". Blank columns clear the choice of an earlier load.
void chooseColumns(ListState& state, QString columns) {
    if (optionIs(u"FullName", u"on")) columns.replace("MaterialName", "FullName", Qt::CaseInsensitive);
    state.FillSGridSql = unlessBlank(columns);
}

// Each comparison of the account becomes one that always holds: the brackets and the other conditions stay.
void dropAccountLimit(QString& condition) {
    // Takes the name with or without square brackets, and a number or a quoted text in which
    // doubled quotes may stand. "([SubjectCode] >= 100 And Fi>5)" becomes "(1=1 And Fi>5)", which
    // is still a complete condition.
    static const QRegularExpression comparison(
        R"(\[?\bSubjectCode\b\]?\s*(?:[<>]?=|[<>]|Like\b)\s*(?:N?'(?:[^']|'')*'|\d+))",
        QRegularExpression::CaseInsensitiveOption);
    condition.replace(comparison, QStringLiteral("1=1"));
}

// Takes p1 apart step by step, and the order counts: the semicolon first, then the tokens, the
// star and the caret. "*AType=3;^Fi,Price" thus ends as the user's own rows, the condition
// "AType=3" and the columns "Fi,Price".
void loadPlain(ListCall& call) {
    ListState& state = call.state;
    QString condition = call.p1, columns = call.p2;
    if (condition == u"NoSubjectCode") {
        condition.clear();
        // Both texts are changed for good, not just for this load. The condition was emptied
        // above, so narrowPage won't replace the filter that results.
        dropAccountLimit(state.SqlCommandFilter);
        dropAccountLimit(call.form.filter.FilterBeforeCondition);
    }
    // The packed form wins over p2: the columns come from behind the semicolon, even if nothing
    // stands there.
    if (condition.contains(u';')) {
        const Items items = itemsOf(condition, u";");
        std::tie(condition, columns) = std::pair(items[0], items[1]);
    }
    // For profile 5 this gives "O5S=1".
    if (condition == u"OPCheck") condition = sql("O%nS=1", session().CurrentUserProfile);
    const bool ownRowsOnly = condition.startsWith(u'*');
    if (ownRowsOnly) condition.remove(0, 1);
    // Columns alone may stand in the first parameter. They move over and leave the condition
    // empty, so that the filter stays. As the star is already gone, "*^Fi" works as well.
    if (condition.startsWith(u'^')) columns = std::exchange(condition, {});
    if (columns.startsWith(u'^')) chooseColumns(state, columns.mid(1));

    // The filter's own text holds what the user typed: it must not be read for tokens.
    const QString filter = state.SqlCommandFilter.trimmed();
    // Replaces the state's filter, which is why it was copied above.
    narrowPage(call, condition);
    // Asks p1, since the condition no longer holds the token. The check narrows the filter instead
    // of replacing it: "AType=3" becomes "(AType=3) And (O5S=1)" when the page sets no limit.
    if (call.p1.startsWith(u"OPCheck") && !filter.isEmpty())
        state.SqlCommandFilter = sql("(%c) And (%c)", filter, state.SqlCommandFilter);
    setMode(state, Mode::Plain);
    // With the star, FillGrid gets the user's id as its condition in place of the filter; the
    // filter that narrowPage stored stays in the state.
    FillGrid(call, ownRowsOnly ? sql("(UserID=%s)", session().CurrentUserId) : state.SqlCommandFilter);
}

// Takes p1 as a plain condition: the star, the caret and the tokens of loadPlain have no meaning
// here.
void loadByCondition(ListCall& call) {
    narrowPage(call, call.p1);
    setMode(call.state, Mode::Plain);
    FillGrid(call, call.state.SqlCommandFilter);
}

void loadByMasterFields(ListCall& call) {
    // Columns are taken as written here; the option FullName, which chooseColumns heeds, doesn't
    // change them.
    if (call.p1.startsWith(u'^'))
        call.state.FillSGridSql = unlessBlank(call.p1.mid(1));
    else
        narrowPage(call, call.p1);
    setMode(call.state, Mode::Plain);
    // A condition in p1 reaches the state through narrowPage, but the one handed to the load is
    // the master fields' text.
    FillGrid(call, call.form.filter.MasterFilterText);
}

void loadTotals(ListCall& call) {
    // The keys and columns go into the state before the load, as FillGrid isn't given them as a
    // parameter.
    call.state.ShartTaraz = call.p1;
    setMode(call.state, Mode::Totals);
    FillGrid(call, call.state.SqlCommandFilter);
}

void loadMeters(ListCall& call) {
    call.state.THCList = call.p1.trimmed();
    setMode(call.state, Mode::Meters);
    FillGrid(call, call.state.SqlCommandFilter);
}

struct PostRule {
    bool forChart = false;
};

void loadPosts(ListCall& call, const PostRule& rule) {
    // Set both ways, so ticked codes also let a script go on that an earlier command had stopped.
    // Without codes it returns before setMode, and the mode of the last load remains.
    scriptState().ListActionsEnabled = !call.form.filter.FilterCheckedCodes.trimmed().isEmpty();
    if (!scriptState().ListActionsEnabled) return;
    setMode(call.state, Mode::Posts);
    // Holds for this load only: the old value comes back when the function ends, also through an
    // exception. Without forChart it switches the flag off meanwhile.
    const QScopedValueRollback chart(call.state.FlagChartRara, rule.forChart);
    FillGrid(call, call.state.SqlCommandFilter);
}

// Blank columns clear those of an earlier command. RDataBreak outlasts this load, until setMode or
// one of the commands that switch it changes it.
void loadIntoGrid(ListCall& call) {
    call.state.FillSGridSql = unlessBlank(call.p1);
    call.state.RDataBreak = true;
    FillGrid(call, call.state.SqlCommandFilter);
}

void loadCheques(ListCall& call) {
    chooseCheques(call, call.state);
    // Columns that were chosen for an earlier load must not carry over to the cheques.
    call.state.FillSGridSql.clear();
    FillGrid(call, call.state.SqlCommandFilter);
}

// Everything goes into lower case, so that the names to replace are found however the filter wrote them.
void loadOwnStatement(ListCall& call) {
    // Values in quotes become lower case too, in the statement as well as in the filter. The
    // statement ends at the first semicolon, so it can't contain one itself.
    QString statement = call.p1.section(u';', 0, 0).toLower(), filter = call.state.SqlCommandFilter.toLower();
    const QStringList names = call.p1.section(u';', 1).toLower().split(u'-');
    // The names come in pairs: "fi-price-atype-kind" turns fi into price, then atype into kind.
    // Each pair works on the result of the one before; a last name without a partner is ignored.
    for (qsizetype pair = 0; pair + 1 < names.size(); pair += 2)
        if (const qsizetype at = filter.indexOf(names[pair]); at >= 0 && !names[pair].isEmpty())
            filter.replace(at, names[pair].size(), names[pair + 1]);
    // The blanks keep the filter from running into the words beside the mark. A statement without
    // "[c]" runs as it is, unfiltered.
    if (const qsizetype at = statement.indexOf(u"[c]"); at >= 0) statement.replace(at, 3, u' ' + filter + u' ');
    // The state keeps the rewritten filter, in lower case and with the new names, for the commands
    // that follow.
    call.state.SqlCommandFilter = filter;
    call.state.RDataBreak = true;
    FillGridSql(call, statement);
}

void loadTicked(ListCall& call) {
    TZyQuery query = sourceQuery(call.form);
    const QString all = sql("Select * From %c", call.form.TableName);
    // The state's filter plays no part here: only p1 limits the rows, and a blank one loads the
    // whole table.
    const int count = query.ExecSQL(call.p1.trimmed().isEmpty() ? all : sql("%c Where %c", all, call.p1));
    call.list.rowsReplaced();
    call.grid().FillGrid(query, false);
    // Starts behind the title row. The tick column is looked up once, after the grid was filled.
    for (int row = 1, tick = call.grid().fieldIndex(u"Selected"); row <= count; ++row)
        call.grid().setShown(tick, row, QStringLiteral("*"));
}

void setOrder(ListCall& call) {
    call.state.LastOrderField.clear();  // a clicked title ordered the last load only
    // Both places get the same text, worked out once from the columns of the grid as it is now.
    scriptState().PendingOrderBy = call.state.OrderByField = orderFields(call.p1, call.grid());
}

}  // namespace

extern const Commands listLoadingCommands = {
    {"FillGrid", In::PlainLists, "[*]condition, OPCheck or NoSubjectCode; [^columns]",
     "Loads the list into the memory table; with \"*\" the user's own rows", loadPlain},
    {"FillGriddddd", In::List2, "condition", "Loads the list into the memory table", loadByCondition},
    {"FillGridTotal", In::List, "condition or ^columns",
     "Loads the memory table by the master fields of the filter alone", loadByMasterFields},
    {"FillTaraz", In::PlainLists, "key column, ...[; debit column, credit column]",
     "Loads the sums of Bedehkar and Bestankar by keys into the memory table; into the columns, those from before the "
     "period, else also those of the list's other stored columns",
     loadTotals},
    {"FillTHC", In::PlainLists, "Bazrasi or nothing", "Shows meter readings or inspections summed up by region",
     loadMeters},
    {"FillAGrid", In::PlainLists, "", "Loads the tables of the codes ticked in the filter; stops without any",
     with(loadPosts, {})},
    {"FillCGrid", In::PlainLists, "",
     "Loads the tables of the codes ticked in the filter as records for a chart; stops without any",
     with(loadPosts, {.forChart = true})},
    {"FillSGrid", In::PlainLists, "[columns]", "Loads the list straight into the grid", loadIntoGrid},
    {"FillGridAx", In::PlainLists, "state[, column of the place[, issued cheques]]",
     "Shows the cheques whose last movement left them in a state", loadCheques, twoPacked},
    {"FILLgridsql", In::List, "statement with [c] for the filter;old-new-...",
     "Loads the grid from a statement of its own", loadOwnStatement},
    {"FillGridColumn", In::Lists, "key:name, :title:value:prefix, :title:value:prefix",
     "Shows a row for each key and a column for each title of two kinds of cost",
     [](ListCall& call) { FillGridColumn(call, call.p1); }},
    {"LoadGrid", In::Lists, "[condition]", "Loads the definition's table into the grid and ticks every row",
     loadTicked},
    {"FillGridRData", In::PlainLists, "", "Goes back to working in the memory table",
     [](ListCall& call) { call.state.TableIsEmpty = call.state.RDataBreak = false; }},
    {"RDataBreak", In::PlainLists, "True or False", "Whether loads and computations work in the grid itself",
     [](ListCall& call) { call.state.RDataBreak = switchValue(call.p1); }},
    {"TableIsEmpty", In::PlainLists, "", "Forgets that the last load found nothing",
     [](ListCall& call) { call.state.TableIsEmpty = false; }},
    {"OrderBy", In::Lists, "column, ... or ?",
     "Sets the order of the next load; \"?\" takes that of the grid's columns", setOrder},
    {"OrderBy2008", In::List, "column, ... or ?",
     "Sets the order of the next load on servers of 2008 and 2014 only; \"?\" takes that of the grid's columns",
     [](ListCall& call) {
         // On other servers nothing changes: an order set before stays, and so does that of a
         // clicked title.
         if (isSQL2008()) setOrder(call);
     }},
};

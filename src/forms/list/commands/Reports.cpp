// The run of a report: its steps up to the filter once, the others once for each page that the filter answers. A page
// is on show during its step "ShowModal"; the keys of the list choose the page that follows.
#include "forms/list/commands/Reports.h"

#include "actions/Command.h"
#include "actions/engines/Refusals.h"
#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "forms/list/ListRows.h"
#include "pickers/filter/FilterView.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QScopeGuard>

namespace {

constexpr In bothLists = In::List | In::List2;
// A value of PageMoror that ends the run. Since it is -2, PageMoror cannot also mean "two pages
// back".
constexpr int noMorePages = -2;
constexpr int abovePanel = 3;  // RowTops of a column that shows beside the filter's values

// Two objects with the same content on purpose of use: showModal and showPageAsItIs compare the
// address of the running policy with &pageSteps to learn whether a page is being run. Using one
// object for both would make the first steps look like a page.
const ScriptPolicy firstSteps{.stopsByContinue = true, .stopsByListGate = true}, pageSteps = firstSteps;

constexpr Phrase nothingToShow{u"کاربر محترم: جهت گزارش فوق عملیاتی وجود ندارد",
                               u"Dear User: there is no operation for this report", u"لا توجد عمليات لهذا التقرير"};

// Keeps its own copy of the filter's answers: a list that is opened from a page asks the same filter.
class ReportRun {
public:
    // Must be built after the filter was asked, because m_filter and m_view copy its answers here.
    // askFilter ends each condition with \r, so "A\rB\r" splits into A, B and an empty part, which
    // is dropped. Empty parts in the middle stay, as the page's index is also used to look up
    // values in the filter's lists.
    ReportRun(ListCall& call, const ReportRule& rule, Steps steps, const QString& conditions)
        : m_call(call),
          m_rule(rule),
          m_state(call.state),
          m_steps(std::move(steps)),
          m_pages(SplitText(conditions, u"\r")) {
        while (!m_pages.isEmpty() && m_pages.last().isEmpty()) m_pages.removeLast();
    }

    // The loop ends when nextPage answers the number of pages or a step stops the run. An empty
    // condition is passed over without running any step.
    void run(size_t afterFilter) {
        takeOwnSteps(afterFilter);
        for (qsizetype page = 0; page < m_pages.size(); page = nextPage(page))
            if (!m_pages[page].isEmpty() && !runPage(page)) return;
    }

private:
    // Steps that are done with stay as empty ones, so that an error names the right one.
    void takeOwnSteps(size_t next) {
        std::fill_n(m_steps.begin(), next, Step());
        // Takes a step if it is the very next one, so the order after ShowFilter is fixed: Select
        // or Selected, then Where, then any number of Path. One that stands elsewhere stays among
        // the steps of each page. No answer means that the step is absent, which differs from a
        // step with an empty parameter.
        const auto take = [&](QStringView name) -> std::optional<QString> {
            if (next == m_steps.size() || m_steps[next].name != name) return {};
            return std::exchange(m_steps[next++], {}).p1;
        };
        if (const auto picker = take(u"Select"))
            m_picked = askCodes(*picker);
        else
            m_picked = take(u"Selected").value_or(QString());
        m_where = take(u"Where");
        m_state.PathField.clear();
        while (const auto path = take(u"Path")) {
            // The second part of a Path is not used; parts one, three and four are kept.
            const Items items = commaItems(*path);
            m_state.PathField.append({items[0], items.value(2), items.value(3)});
        }
    }

    // "picker,table,columns": only where the filter named accounts or a level.
    QString askCodes(const QString& step) const {
        static const QRegularExpression aboutAccounts("SubjectCode|Level|SubjectFreeCode|SubjectFree2Code");
        // The picker leaves its answer in this shared field, so it is emptied first; an old answer
        // would otherwise pass for a new one.
        QString& picked = filterState().SelectedCondition;
        picked.clear();
        // The first page decides for all of them. value(0) also copes with a filter that gave no
        // page.
        if (!m_pages.value(0).contains(aboutAccounts)) return {};
        const Items items = itemsOf(step, u",");
        // "P,T,A,B" opens picker P with Select DISTINCT A,B FROM T: everything after the second
        // comma is the list of columns.
        ShowObject(items[0],
                   sql("Select DISTINCT %c FROM %c WHERE %c", step.section(u',', 2), items[1], m_view.SubjectCommand));
        // "NoShow" is a word and not a condition, so it must not get into the SQL.
        return picked == u"NoShow" ? QString() : picked;
    }

    QString whereCondition() const {
        // Called when the step Where exists, so m_where has a value. For profile 4 the second text
        // is O4S=1, a column of its own for each profile.
        const QString text = m_where->trimmed(), allowed = sql("O%nS=1", session().CurrentUserProfile);
        // Comes first, so that with such a rule neither a dash nor the special words below have a
        // meaning.
        if (m_rule.keepsWhere) return *m_rule.keepsWhere = m_call.form.ExpandSqlText(text, false);
        // The text before the first dash is the condition and the rest merely asks for the
        // profile's limit: "K=1-x" gives (K=1) And (O4S=1) for profile 4. A condition here cannot
        // contain a minus sign of its own.
        if (text.contains(u'-'))
            return sql("(%c) And (%c)", m_call.form.ExpandSqlText(text.section(u'-', 0, 0), true), allowed);
        if (text == u"UserControl") return allowed;
        // Read anew for each page, so a text that the steps of one page store applies to the next.
        return text == u"[NewSql]" ? scriptState().NewSqlText : m_call.form.ExpandSqlText(text, true);
    }

    QString conditionOf(qsizetype page) const {
        QString condition = m_pages[page];
        if (!m_picked.trimmed().isEmpty()) condition += QStringLiteral(" AND ") + m_picked;
        const QString where = m_where ? whereCondition() : QString();
        if (where.trimmed().isEmpty()) return condition;
        // Page "Y=1", picked "C=5" and Where "K=2" give (K=2) And (Y=1 AND C=5). A page that is
        // just 1=1 adds nothing and is left out.
        return condition == u"1=1" ? where : sql("(%c) And (%c)", where, condition);
    }

    QString beforeCondition(qsizetype page) const {
        // The page's own part is joined on when both texts say something; if either is blank, or
        // the common one is 1=1, the common one is returned as it is. A page beyond the list
        // counts as blank.
        const QString own = m_filter.FilterPageConditions.value(page), before = m_filter.FilterBeforeCondition;
        if (own.trimmed().isEmpty() || before.trimmed().isEmpty() || before.trimmed() == u"1=1") return before;
        return sql("%c AND %c", own, before);
    }

    QList<FilterWords> titleValues(qsizetype page) const {
        QList<FilterWords> values = m_view.words();
        // Both counters start at the page and move on at each match, so a second value with the
        // same field takes the following entry. Past the end of the list the value keeps its text.
        qsizetype code = page, name = page;
        for (FilterWords& value : values) {
            if (m_view.MasterSqlFiled.trimmed().isEmpty()) break;
            if (value.fieldName == m_view.MasterSqlFiled) value.text = m_view.MasterSqlCode.value(code++, value.text);
            if (value.fieldName == m_view.MasterSqlNFiled) value.text = m_view.MasterSqlName.value(name++, value.text);
        }
        // Finds a field right after an opening bracket that equals a quoted text or a whole
        // number. (F=N'a''b') gives a'b and (F=12) gives 12; one of the two captures is empty, so
        // joining them yields the other. In (A=1 And B=2) just A is found.
        static const QRegularExpression equality(R"(\((\w+)=\s*(?:N?'((?:[^']|'')*)'|(\d+)))");
        for (const QRegularExpressionMatch& match : equality.globalMatch(m_pages[page]))
            showPageValue(values, match.captured(1), match.captured(2).replace("''", "'") + match.captured(3));
        return values;
    }

    void showPageValue(QList<FilterWords>& values, const QString& field, const QString& code) const {
        const TZyColumn* column = m_call.grid().ColumnByField(field);
        // Fills two kinds of value: the field's own, if still blank, with the code, and the one
        // called "Master" plus the field with the name that the column's lookup table has for that
        // code. Without a lookup table the second is left alone.
        for (FilterWords& value : values) {
            if (sameName(value.fieldName, field) && value.text.trimmed().isEmpty()) value.text = code;
            if (!column || column->LookupTable.isEmpty() || value.fieldName != QStringLiteral("Master") + field)
                continue;
            TZyQuery query(&DmHesab().connection());
            query.ExecSQL(
                sql("Select %c From %c Where %i=%u", column->LookupFiledName, column->LookupTable, field, code));
            value.text = query.text(0);
        }
    }

    // False: a step stopped the report.
    bool runPage(qsizetype page) {
        FilterState& filter = filterState();
        // The whole state goes back to the run's copy first, because a list opened from the last
        // page may have put its own answers there. The assignments for this page must follow, or
        // they would be overwritten.
        filter = m_filter;
        filter.PageSqlCommand = m_state.SqlCommand2 = m_pages[page];
        filter.FilterBeforeCondition = beforeCondition(page);
        // m_filter was copied before the picker was asked and so lacks its answer.
        filter.SelectedCondition = m_picked;
        // The full condition, with the picked codes and Where; PageSqlCommand and SqlCommand2 have
        // just the page's own.
        m_state.SqlCommandFilter = conditionOf(page);
        m_state.titleValues = titleValues(page);
        m_state.Output = m_view.RdbOptions;
        m_state.PageWasEmpty = false;
        m_call.list.rowsReplaced();
        emptyGrid(m_call.grid());
        QString ignored;
        // An empty page also stops its script, but PageWasEmpty turns that stop into true, so of
        // three pages with an empty second one the third still runs.
        return runScript(m_call.window, m_steps, pageSteps, ignored) || m_state.PageWasEmpty;
    }

    qsizetype nextPage(qsizetype page) {
        // Reading the choice also clears it, so one key press moves once. With three pages, 1 on
        // the last gives (2+1+3)%3 = 0 and -1 on the first gives 2: a chosen move goes round. With
        // no choice the last page leads to 3, which ends the run.
        const int way = std::exchange(m_state.PageMoror, 0);
        if (way == noMorePages) return m_pages.size();
        return way == 0 ? page + 1 : (page + way + m_pages.size()) % m_pages.size();
    }

    ListCall& m_call;
    const ReportRule& m_rule;
    ListState& m_state;
    Steps m_steps;
    QStringList m_pages;
    // Both copies are made when the object is built and never change; runPage and the title values
    // rely on them for each page.
    const FilterState m_filter = filterState();
    const TfrmFilterView m_view = frmFilterView();
    QString m_picked;
    std::optional<QString> m_where;
};

// Called at both ends of a run, so that it neither inherits these values from an earlier script
// nor leaves its own behind.
void forgetScratchValues() {
    scriptState().NewSqlText = scriptState().LoadDataKey = {};
    scriptState().LoadDataSwitch = 0;
}

}  // namespace

void runReport(ListCall& call, const ReportRule& rule) {
    ListState& state = call.state;
    // Clears what the previous run left in the list and the shared filter before any step can read
    // it.
    state.PageMoror = state.Flag2Here = 0;
    state.SelRow = 1;
    state.SqlCommandFilterP = state.SqlCommand2 = {};
    filterState().PageSqlCommand = filterState().FilterBeforeCondition = filterState().FilterUpperDate = {};
    filterState().FilterPageConditions.clear();
    forgetScratchValues();
    // Runs however the method is left, by an exception too. A cancelled filter or an "off" from
    // RefreshQ would otherwise go on blocking scripts after the report.
    const auto ending = qScopeGuard([] {
        scriptState().ScriptContinue = scriptState().ListActionsEnabled = true;
        scriptState().PendingOrderBy.clear();
        forgetScratchValues();
    });

    const Steps steps = assignmentSteps(call.p1);
    const auto filter = std::ranges::find(steps, QStringLiteral("ShowFilter"), &Step::name);
    // ShowFilter belongs to the first steps: from A, ShowFilter, Where, ShowModal the first two
    // run once. Without a ShowFilter all steps run here and no page follows.
    const Steps first(steps.begin(), filter == steps.end() ? filter : filter + 1);
    QString conditions;
    // conditions receives the answer of ShowFilter. If a step stopped the script, no page is run.
    if (runScript(call.window, first, firstSteps, conditions) && filter != steps.end())
        ReportRun(call, rule, steps, conditions).run(first.size());
    call.result = QStringLiteral("Nothing");
}

void askFilter(ListCall& call) {
    ListState& state = call.state;
    FilterState& filter = filterState();
    const Items items = commaItems(call.p1);
    const QString fixed = items[0].trimmed(), balances = items.value(1).trimmed();
    filter.AppendLoadFlag = QStringLiteral("0");
    // Preset to 1, so the dialog has to say 0 itself to count as cancelled.
    filter.FilterDialogResult = 1;
    filter.FilterStartDate.clear();
    state.TableIsEmpty = false;
    scriptState().ScriptContinue = true;
    const QStringList conditions = frmFilterView().ShowSimpleFilter(
        call.form.ObjectId, call.grid(), call.form.ObjectId != state.LastObjectID,
        ResolveFormTokensInSql(call.form, fixed), items.value(2), state.FirstCaption.section(u'+', 0, 0).trimmed(),
        !balances.isEmpty() && switchValue(balances));

    // The condition 1=2, which matches no row, is a second way to cancel. value(0) lets an empty
    // answer pass this test.
    const bool cancelled = filter.FilterDialogResult == 0 || conditions.value(0).trimmed() == u"1=2";
    call.setValue(QStringLiteral("Variable.SetFlag"), QString::number(!cancelled));
    if (cancelled) call.stopAll();
    // With no conditions the list keeps its former Command, HasMaster and result.
    if (conditions.isEmpty()) return;
    state.Command.clear();  // the fixed condition is part of each page's
    state.HasMaster = conditions.size() > 1;
    call.result.clear();
    // \r divides the pages, so one inside a condition becomes a blank; otherwise ReportRun would
    // see a page too many. "A=1" and "B=2" give "A=1\rB=2\r".
    for (QString condition : conditions) call.result += condition.replace(u'\r', u' ') + u'\r';
}

namespace {

void addValuesOfFirstRow(ListCall& call) {
    GridTable& grid = call.grid();
    // Column 0 is left out, and the values are read from row 1, so the rows must already be in the
    // grid. runPage sets titleValues anew for each page, which keeps these additions from piling
    // up.
    for (int index = 1; index < grid.columnCount(); ++index) {
        TZyColumn& column = grid.column(index);
        if (column.RowTops() != abovePanel) continue;
        column.Default = grid.cell(index, 1);
        call.state.titleValues.append({column.Title, column.FieldName, column.Default});
    }
}

// What a page does before it is shown. False: it isn't, because it is empty or was printed instead.
bool preparePage(ListCall& call) {
    ListState& state = call.state;
    filterState().AppendLoadFlag = QStringLiteral("0");
    if (call.p1.trimmed().toLower() == u"show") state.ShowFormAnalyze = true;
    // "show" on the line above lets even an empty page through.
    if ((state.TableIsEmpty || dataRows(call.active()) == 0) && !state.ShowFormAnalyze) {
        if (state.ShowAlert && scriptState().ShowObjectMode != u"MoveAsnad") ShowAlert(nothingToShow);
        // Set together with the stop: it tells runPage that the page was passed over and the
        // report is not at its end.
        state.PageWasEmpty = true;
        call.stop();
        return false;
    }
    // Compared exactly, unlike "show"; it skips the moving of rows, the title and the printing,
    // and the window still opens.
    if (call.p1 == u"Nothing") return true;
    // The rows must be in the grid before the next call reads its first row.
    if (!state.RDataBreak) moveMemoryToGrid(call);
    addValuesOfFirstRow(call);
    call.list.composeTitle();
    // Output 0 shows the page. Other values run the command Print instead, with 2 adding the word
    // that prints at once, and the false below keeps the window shut.
    if (state.Output == 0) return true;
    call.grid().updateTotals();
    call.window.refreshEditors();
    call.run(QStringLiteral("Print"), call.form.PrintName, state.Output == 2 ? QStringLiteral("Print") : QString());
    return false;
}

void showModal(ListCall& call) {
    // The page is prepared before "none" is looked at, so a report with "none" still gets its rows
    // and title, or its print, without a window.
    if (call.window.runningScript == &pageSteps && !preparePage(call)) return;
    call.grid().updateTotals();
    if (call.p1.trimmed().toLower() == u"none") return;
    const bool onTop = optionText(u"FactorFNormal").toLower() == u"on";
    scriptState().FactorFNormalFlag = QString::number(onTop);
    call.list.showList(onTop);
}

void showPageAsItIs(ListCall& call) {
    // Does nothing outside the steps of a page.
    if (call.window.runningScript == &pageSteps) call.list.showList(false);
}

void askToGoOn(ListCall& call) {
    const QString word = call.p1.trimmed().toLower();
    // "on" and "off" are answered without asking; any other text is itself the question, shown
    // with its own capitals. The end of a report sets the switch to true again.
    scriptState().ListActionsEnabled = word == u"on" || (word != u"off" && confirm(call.p1));
}

// Execute is bound to an empty ReportRule here; another kind of list can bind runReport with a
// rule of its own.
const Command commands[] = {
    {"Execute", bothLists, "lines of name=parameter",
     "Runs a report: the steps up to ShowFilter once, the others for each page of the filter", with(runReport, {})},
    {"ShowFilter", bothLists, "[fixed condition][, offers the balance ticks][, None]",
     "Asks the filter and answers its conditions, one a page; stops the script when it is cancelled", askFilter},
    {"ShowModal", In::Lists, "nothing, none, show or Nothing",
     "Shows the list until it is closed; in a report an empty page is passed over, unless \"show\"", showModal},
    {"ShowForm", In::Lists, "", "In a report, shows the grid as it is", showPageAsItIs},
    {"RefreshQ", In::Lists, "on, off or a question", "Lets the script go on, stops it, or asks which", askToGoOn},
};

}  // namespace

CommandFamily listReportCommands() {
    return {"Running a report", commands};
}

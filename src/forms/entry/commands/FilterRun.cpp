// A load by the filter: the lines up to "ShowFilter" once, the others once for each condition that the filter answers.
// The rows of a condition are on show during its line "ShowModal".
#include "actions/Command.h"
#include "actions/engines/BulkWrite.h"
#include "dialogs/WaitNotices.h"
#include "forms/entry/EntryCall.h"
#include "pickers/filter/FilterView.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QScopeGuard>

namespace {

const ScriptPolicy unstoppable{};
constexpr Phrase attention{u"توجه", u"Attention", u"تنبيه"},
    noRows{u"عملیاتی موجود نمی باشد", u"There are no entries", u"لا توجد عمليات"};

struct FilterRunRule {
    bool tellsWhenEmpty = false;
    bool forgetsPendingLoad = false;  // the key and condition that were left for "LoadData"
};

class FilterRun {
public:
    FilterRun(EntryCall& call, const FilterRunRule& rule, Steps steps)
        : m_call(call), m_rule(rule), m_steps(std::move(steps)) {}

    void run(const QStringList& conditions) {
        takeOwnSteps(conditions.first());
        for (const QString& condition : conditions) {
            showValuesOf(condition);
            m_call.state.SqlCommandFilter = narrowed(condition);
            runSteps();
            if (&condition != &conditions.last()) emptyGrid(m_call.grid());
        }
    }

private:
    std::optional<QString> take(QStringView name) {
        if (m_steps.empty() || m_steps.front().name != name) return {};
        const QString value = m_steps.front().p1;
        m_steps.erase(m_steps.begin());
        return value;
    }

    void takeOwnSteps(const QString& condition) {
        const std::optional<QString> picker = take(u"Select");
        m_picked = picker ? askCodes(*picker, condition) : take(u"Selected").value_or(QString());
        m_where = m_call.form.ExpandSqlText(take(u"Where").value_or(QString()).trimmed(), true);
        m_call.state.PathField.clear();
        while (const auto path = take(u"Path")) {
            const Items items = commaItems(*path);
            m_call.state.PathField.append({items[0], items.value(2), items.value(3)});
        }
    }

    // "picker,table,columns": only where the filter named accounts or a level.
    QString askCodes(const QString& step, const QString& condition) const {
        static const QRegularExpression aboutAccounts("SubjectCode|SLevel|SubjectFreeCode|SubjectFree2Code");
        QString& picked = filterState().SelectedCondition = {};
        if (!condition.contains(aboutAccounts)) return {};
        const Items items = itemsOf(step, u",");
        ShowObject(items[0],
                   sql("Select DISTINCT %c FROM %c WHERE %c", step.section(u',', 2), items[1], m_view.SubjectCommand));
        return picked == u"NoShow" ? QString() : picked;
    }

    QString narrowed(QString condition) const {
        if (!m_picked.trimmed().isEmpty()) condition += QStringLiteral(" AND ") + m_picked;
        if (m_where.isEmpty()) return condition;
        return condition == u"1=1" ? m_where : sql("(%c) And (%c)", m_where, condition);
    }

    // "(SubjectCode='1001')" shows 1001 above the grid, and the account's name where the column looks one up.
    void showValuesOf(const QString& condition) const {
        static const QRegularExpression equality(R"(\((\w+)=\s*(?:N?'((?:[^']|'')*)'|(\d+)))");
        for (const QRegularExpressionMatch& match : equality.globalMatch(condition)) {
            const QString field = match.captured(1), code = match.captured(2).replace("''", "'") + match.captured(3);
            const TZyColumn* column = m_call.grid().ColumnByField(field);
            for (FilterWords& value : m_call.state.titleValues) {
                if (sameName(value.fieldName, field)) value.text = code;
                if (column && !column->LookupTable.isEmpty() && sameName(value.fieldName, "Master" + field))
                    value.text = lookedUp(*column, code);
            }
        }
    }

    QString lookedUp(const TZyColumn& column, const QString& code) const {
        TZyQuery query = m_call.books();
        query.ExecSQL(
            sql("Select %c From %c Where %i=%u", column.LookupFiledName, column.LookupTable, column.FieldName, code));
        return query.text(0);
    }

    void runSteps() {
        for (Step step : m_steps) {
            if (step.name == u"ShowForm") m_call.entry.showModally();
            if (step.name == u"ShowModal" && dataRows(m_call.grid()) == 0) return foundNothing();
            if (step.name == u"ShowModal" && step.p1 != u"Nothing" && m_view.RdbOptions > 0) {
                m_call.entry.composeTitle();
                m_call.grid().updateTotals();
                m_call.state.ShowModalOff = true;  // the rows were wanted on paper
                step = {"Print", {}, m_view.RdbOptions == 2 ? "Print" : ""};
            }
            QString ignored;
            runScript(m_call.window, {step}, unstoppable, ignored);
        }
    }

    void foundNothing() const {
        m_call.state.ShowModalOff = true;
        if (m_rule.tellsWhenEmpty && scriptState().ShowObjectMode != u"MoveAsnad")
            ShowDialogBox(attention, noRows, BoxIcon::Warning, BoxButtons::One);
    }

    EntryCall& m_call;
    const FilterRunRule& m_rule;
    Steps m_steps;
    const TfrmFilterView m_view = frmFilterView();  // a window that is opened from this one asks the same filter
    QString m_picked, m_where;
};

void loadByFilter(EntryCall& call, const FilterRunRule& rule) {
    const auto forget = [&] {
        if (!rule.forgetsPendingLoad) return;
        scriptState().NewSqlText = scriptState().LoadDataKey = {};
        scriptState().LoadDataSwitch = 0;
    };
    EntryState& state = call.state;
    state.RunFromAmalkerd = true;
    state.ShowModalOff = false;
    state.SelRow = 1;
    state.Flag2Here = 0;
    state.SqlCommandFilterP = filterState().FilterUpperDate = {};
    forget();

    const Steps steps = assignmentSteps(call.p1);
    const auto filter = std::ranges::find(steps, QStringLiteral("ShowFilter"), &Step::name);
    QString ignored, answer;
    runScript(call.window, {steps.begin(), filter}, unstoppable, ignored);
    if (filter != steps.end()) {
        runScript(call.window, {*filter}, unstoppable, answer);
        QStringList conditions = SplitText(answer, u"\r");
        conditions.removeAll(QString());
        state.ShowModalOff = conditions.isEmpty() || conditions.first() == u"1=2";
        if (state.ShowModalOff) return;
        FilterRun(call, rule, {filter + 1, steps.end()}).run(conditions);
    }
    closeWaitBoxes();
    forget();
    scriptState().PendingOrderBy.clear();
    call.result = QStringLiteral("Nothing");
}

// The conditions, each followed by a carriage return; "1=2" when the user cancels.
std::optional<QString> askFilter(const EntryCall& call) {
    EntryState& state = call.state;
    const Items items = commaItems(call.p1);
    const QString fixed = items.value(0).trimmed();
    const bool isFirst = std::exchange(state.LastObjectID, call.form.ObjectId) != call.form.ObjectId;
    const QStringList conditions = frmFilterView().ShowSimpleFilter(
        state.MainObjectID, call.grid(), isFirst, ResolveFormTokensInSql(call.form, fixed), items.value(2).trimmed(),
        state.FirstCaption.section(u'+', 0, 0).trimmed(), isTrue(items.value(1).trimmed()));
    if (conditions.isEmpty()) return {};
    state.Command = fixed.isEmpty() ? QString() : QStringLiteral("1=1");  // it is part of each condition
    state.HasMaster = conditions.size() > 1;
    if (conditions[0].trimmed() != u"1=2") state.titleValues = frmFilterView().words();
    QString answer;
    for (QString condition : conditions) answer += condition.replace(u'\r', u' ') + u'\r';
    return answer;
}

constexpr const char* filterItems = "[fixed condition][, offers the balance ticks][, None]";

const Command commands[] = {
    {"ShowFilter", In::Entries, filterItems, "Asks the filter and answers its conditions, one a line",
     [](EntryCall& call) { call.result = askFilter(call).value_or(call.result); }},
    {"ShowFilterM", singleEntries, filterItems, "Asks the filter and keeps its conditions for the next load",
     [](EntryCall& call) { call.state.SqlCommandFilter = askFilter(call).value_or(call.state.SqlCommandFilter); }},
    {"ExecuteFilter", In::Entry, "lines of name=parameter",
     "Runs the lines up to ShowFilter once, the others for each condition of the filter", with(loadByFilter, {})},
    {"ExecuteFilter", In::Picture | In::Entry2 | In::TabbedEntry, "lines of name=parameter",
     "The same, and says so when a condition finds no rows",
     with(loadByFilter, {.tellsWhenEmpty = true, .forgetsPendingLoad = true})},
};

}  // namespace

CommandFamily entryFilterRunCommands() {
    return {"Loading by the filter", commands};
}

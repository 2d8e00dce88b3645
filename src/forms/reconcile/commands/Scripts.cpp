// The run of a script: its steps up to the filter once, the others once for each page that the filter answers.
// A cancelled filter ends it, and the rows on show stay.
#include "actions/Command.h"
#include "actions/Script.h"
#include "forms/reconcile/ReconcileCall.h"
#include "pickers/filter/FilterView.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QScopeGuard>

namespace {

// The steps before `first` stay as empty ones, so that an error names the right one.
QString runSteps(const Call& call, Steps steps, size_t first, size_t end) {
    steps.resize(end);
    std::fill_n(steps.begin(), first, Step());
    QString result;
    runScript(call.window, steps, call.window.scriptPolicy(), result);
    return result;
}

// "picker,table,columns": only where the filter named accounts or a level.
QString askCodes(const QString& step, const QString& condition) {
    static const QRegularExpression aboutAccounts("SubjectCode|Level|SubjectFreeCode");
    if (!condition.contains(aboutAccounts)) return {};
    const Items items = itemsOf(step, u",");
    const QString picked = ShowObject(items[0], sql("Select DISTINCT %c FROM %c WHERE %c", step.section(u',', 2),
                                                    items[1], frmFilterView().SubjectCommand));
    return picked == u"NoShow" ? QString() : picked;
}

// Right behind the filter stand the steps that narrow its pages: Select or Selected, Where, any number of Path.
void runPages(ReconcileCall& call, const Steps& steps, size_t next, const QStringList& pages) {
    const auto take = [&](QStringView name) -> std::optional<QString> {
        return next < steps.size() && steps[next].name == name ? std::optional(steps[next++].p1) : std::nullopt;
    };
    const auto picker = take(u"Select");
    const QString picked = picker ? askCodes(*picker, pages.first()) : take(u"Selected").value_or(QString());
    const QString where = take(u"Where").value_or(QString());
    while (take(u"Path")) {
    }  // the ways from a list to others: this window has none

    for (QString condition : pages) {
        if (!picked.trimmed().isEmpty()) condition = sql("(%c) AND (%c)", condition, picked);
        if (!where.trimmed().isEmpty())
            condition = sql("(%c) And (%c)", call.form.ExpandSqlText(where, true), condition);
        call.state.SqlCommandFilter = condition;
        runSteps(call, steps, next, steps.size());
    }
}

void execute(ReconcileCall& call) {
    filterState().FilterUpperDate.clear();
    const auto ending = qScopeGuard([] { filterState().FilterUpperDate.clear(); });
    const Steps steps = assignmentSteps(call.p1);
    const auto filter = size_t(std::ranges::find(steps, QStringLiteral("ShowFilter"), &Step::name) - steps.begin());
    runSteps(call, steps, 0, filter);
    if (filter < steps.size()) {
        QStringList pages = SplitText(runSteps(call, steps, filter, filter + 1), u"\r");
        pages.removeAll(QString());
        if (!pages.isEmpty()) runPages(call, steps, filter + 1, pages);
    }
    call.result = QStringLiteral("Nothing");
}

void askFilter(ReconcileCall& call) {
    const Items items = commaItems(call.p1);
    const QStringList conditions = frmFilterView().ShowSimpleFilter(
        call.form.ObjectId, call.bank, call.form.ObjectId != call.state.LastObjectID,
        ResolveFormTokensInSql(call.form, items[0].trimmed()), items.value(2),
        call.form.Caption.section(u'+', 0, 0).trimmed(), isTrue(items.value(1).trimmed()));
    call.result.clear();
    if (conditions.value(0).trimmed() == u"1=2") return;
    call.host.showFilter(frmFilterView().words());
    for (QString condition : conditions) call.result += condition.replace(u'\r', u' ') + u'\r';
}

const Command commands[] = {
    {"Execute", In::Reconcile, "lines of name=parameter",
     "Runs the steps up to ShowFilter once, the others for each page of the filter", execute},
    {"ShowFilter", In::Reconcile, "[fixed condition][, offers the balance ticks][, None]",
     "Asks the filter and answers its conditions, one a page; none when it is cancelled", askFilter},
    {"ShowModal", In::Reconcile, "", "Shows the window until it is closed",
     [](ReconcileCall& call) { call.host.showRows(); }},
    {"Close", In::Reconcile, "", "Closes the window", [](Call& call) { call.window.closeWindow(); }},
    {"ShowObject", In::Reconcile, "definition; option; second option", "Opens a definition; the result is its answer",
     [](Call& call) { call.result = ShowObject(call.p1, call.p2, call.p3); }},
};

}  // namespace

CommandFamily reconcileScriptCommands() {
    return {"Scripts and windows", commands};
}

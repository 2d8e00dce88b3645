// Scripts of the bank reconciliation: steps up to the filter run once, and later steps once for each page of the
// filter. A cancelled filter ends the script, and the rows on show stay.
#include "actions/Command.h"
#include "actions/engines/loading/PagedRun.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/Definition.h"
#include "dialogs/HelpWindow.h"
#include "forms/reconcile/ReconcileCall.h"
#include "pickers/filter/FilterView.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"

#include <QScopeGuard>

namespace {

constexpr Phrase dropMarks{
    u"علامت‌هایی که در دفتر گذاشته‌اید با خواندن دوباره از بین می‌روند. ادامه می‌دهید؟",
    u"The marks that you set in the books are gone once they are read again. Go on?",
    u"تزول العلامات التي وضعتها في الدفتر عند قراءته من جديد. هل تتابع؟"};

// The upper date lives in the form's filter, which outlasts this call. It is cleared at the start,
// and again by the guard at each way out, even when a step throws, so a day set in one run doesn't
// reach the next.
void execute(ReconcileCall& call) {
    QString& upperDate = call.form.filter.FilterUpperDate;
    upperDate.clear();
    const auto ending = qScopeGuard([&] { upperDate.clear(); });
    const ScriptPolicy& policy = call.window.scriptPolicy();
    const auto runPage = [&](const FilterPage& page) {
        // The condition must be in the state before runScript, so that the page's steps find the
        // one of their own page.
        call.state.SqlCommandFilter = page.condition;
        QString ignored;
        // What the steps answer is dropped; the result of the whole run is set after the last
        // page.
        runScript(call.window, page.steps, policy, ignored);
        return PageTurn::Onward;
    };
    runPages(call, {.firstLines = policy, .picksForAnyLevel = true, .takesPickersAnswer = true, .runPage = runPage});
    call.result = QStringLiteral("Nothing");
}

void askFilter(ReconcileCall& call) {
    // The question comes before the filter. A refusal leaves an empty result and the filter
    // unasked.
    if (!call.mayDropMarks()) {
        call.result.clear();
        return;
    }
    const auto pages = askPages(call, call.bank, call.form.Caption, call.form.ObjectId != call.state.LastObjectID);
    // A cancelled filter has no pages, which become an empty list here. The words on show then
    // stay as they are, in keeping with the rows.
    call.result = pageLines(pages.value_or(QStringList()));
    if (pages) call.host.showFilter(call.form.filter.words);
}

// Opens a definition, whose filter gets the account and the day: the filter's last day, else that of the last line.
void openDefinition(ReconcileCall& call) {
    QHash<QString, FilterEntry> entries;
    const Column date = Column::byField(call.ledger, u"SanadDate");
    // Days are compared as text, which gives the latest one only if they are written with the year
    // first and with leading zeros.
    for (const int row : call.ledger.dataRows())
        entries["SanadDate"].from = std::max(entries["SanadDate"].from, date.text(row));
    // This loop has to follow the one over the ledger, since a last day in the filter overwrites
    // the day found there. An empty one leaves it.
    for (const FilterWords& each : std::as_const(call.form.filter.words)) {
        if (each.fieldName == u"SubjectCode") entries[each.fieldName].from = each.text;
        if (each.fieldName == u"AASToSanadDate" && !each.text.isEmpty()) entries["SanadDate"].from = each.text;
    }
    // A named variable, so that the answers live until ShowObject has returned.
    const AnsweredFilter answered(definitionId(call.p1.trimmed()), entries);
    call.result = ShowObject(call.p1, call.p2, call.p3, call.form.filter);
}

}  // namespace

// No question is asked while the ledger is unmodified. keepOpenItems clears that flag once the
// marks are stored, so only marks set since then bring the question up.
bool ReconcileCall::mayDropMarks() const {
    return !ledger.Modify || confirm(dropMarks);
}

extern const Commands reconcileScriptCommands = {
    {"Execute", In::Reconcile, "lines of name=parameter",
     "Runs the steps up to ShowFilter once, the others for each page of the filter", execute},
    {"ShowFilter", In::Reconcile, "[fixed condition][, offers the balance ticks][, None]",
     "Asks the filter and answers its conditions, one a page; none when it is cancelled", askFilter},
    {"ShowModal", In::Reconcile, "", "Shows the window until it is closed",
     [](ReconcileCall& call) { call.host.showRows(); }},
    {"Help", In::Reconcile, "", "Shows the help",
     [](Call& call) { HelpWindow(call.window.widget()).ShowHelp(call.form.ObjectId, false); }},
    {"Close", In::Reconcile, "", "Closes the window", [](Call& call) { call.window.closeWindow(); }},
    {"ShowObject", In::Reconcile, "definition; option; second option", "Opens a definition; the result is its answer",
     openDefinition},
};

// The commands of the windows to pick from.
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "forms/pick/PickWindow.h"
#include "posting/Balances.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// The kinds of window that can run the general commands; a command that makes sense in fewer of
// them names its own set in the table below.
constexpr In picks = In::Objects | In::Select | In::Search;

// The cast is to a reference, so a window that is no PickWindow ends the command with
// std::bad_cast instead of giving a null list.
struct PickCall : Call {
    explicit PickCall(Call& call) : Call(call), list(dynamic_cast<PickWindow&>(call.window)) {}
    PickWindow& list;
};

void runSteps(Call& call) {
    runScript(call.window, scriptSteps(call.p1, call.form), call.window.scriptPolicy(), call.result);
}

// Values "103001" and " 12 " answer "103001#12"; without a second value name there is no "#".
void answerWith(PickCall& call) {
    call.result = call.value(call.p1).trimmed();
    if (!call.p2.isEmpty()) call.result += u'#' + call.value(call.p2).trimmed();
    call.list.answer(call.result);
}

// The order travels through the script state, from which statement() takes it out, so it holds for
// one reading. If the search fields refuse, fill() stops earlier and the order waits for the next
// reading.
void sortBy(PickCall& call) {
    scriptState().PendingOrderBy = call.p1;
    call.list.fill();
}

// CreateLink stands before the &&, so a failure in one row doesn't keep the later rows from their
// turn. The message of success needs every call to succeed; rows without a code don't count.
void createSubAccounts(Call& call) {
    if (!mayChange(call, Right::Insert)) return;
    const Column code = Column::byName(call.grid(), call.p1);
    const int pattern = int(CleanTextToInt64(call.value(call.p2)));
    bool created = true;
    for (const int row : call.grid().dataRows())
        if (!code.text(row).isEmpty()) created = CreateLink(code.text(row), pattern) && created;
    if (created) ShowAlert(messageText(messages::done));
}

const Command commands[] = {
    {"Functions", picks, "script", "Runs a script of this window", runSteps},
    {"Search", picks, "", "Reads the rows again, by the search fields where there are some",
     [](PickCall& call) { call.list.fill(); }},
    {"OrderBy", picks, "fields", "Reads the rows again in this order", sortBy},
    {"SelectRow", In::Objects | In::Search, "value name; second value name",
     "Closes the window; it answers the value, or both joined by \"#\"", answerWith},
    {"SaveOpt", In::Objects, "column", "Keeps the current row's cell for the list that opens next",
     [](Call& call) {
         scriptState().SavedOptionValue = Column::byName(call.grid(), call.p1).text(call.grid().currentRow());
     }},
    {"CreateLink", In::Objects, "column of account codes; template number",
     "Gives every row's account the sub-accounts of a template", createSubAccounts},
};

}  // namespace

const CommandTable& pickCommands() {
    static const CommandTable table("Windows to pick from", picks, {{"Picking", commands}});
    return table;
}

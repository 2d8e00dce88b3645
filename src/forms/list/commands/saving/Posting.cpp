// Posts a list to a voucher by the rules of its definition. The posting itself tells the user the result.
#include "actions/Command.h"
#include "actions/StatementsBehind.h"
#include "actions/engines/handover/NewestEntry.h"
#include "actions/engines/rows/WholeRows.h"
#include "actions/engines/saving/WriteRows.h"
#include "posting/ScriptPosting.h"

#include <QScopedValueRollback>

namespace {

// A list seldom has rows to add, so whoever may change anything in it posts into another table.
bool mayPost(const Call& call) {
    // Both checks must pass: the target table needs the right to insert, the list itself any
    // right. When the first refuses, the second is not asked.
    return mayWrite(call, call.p1, Right::Insert) && mayChange(call, Right::Any);
}

QString postRows(const Call& call, const PostingRequest& request) {
    StatementsBehind statements(givenByPosting);
    // The further statements run from inside the posting, once it has a document. They are
    // reported as committed only after the answer "Ok".
    const QString answer = postForScript(call.form, request, [&](const PostedDocument&) { statements.run(); });
    if (answer == u"Ok") statements.committed();
    return answer;
}

void post(Call& call) {
    // Rights are checked before the rows.
    if (mayPost(call) && showsRows(call, NeededRows::All))
        postRows(call, requestOfScript(call.p1, call.p2, call.form.ExpandPlainText(call.p3)));
}

void postOpening(Call& call) {
    if (!mayPost(call) || !showsRows(call, NeededRows::All)) return;
    const PostingRequest request = requestOfScript(call.p1, call.p2, textWithValues(call, call.p3), true);
    // Any other answer ends here, so the close command does not run after a failed posting.
    if (postRows(call, request) != u"Ok") return;
    // A copy, so the command cannot change its own parameters by changing the form.
    const TEvents after = call.form.OnExitForm;
    if (!after.Param1.isEmpty()) call.run(after.Param1, after.Param2, after.Param3);
}

void postOpeningUnlessViewing(Call& call) {
    const CommandWindow* entry = newestEntryWindow();
    if (!entry || !entry->CanViewOnly) return postOpening(call);
    // Nothing is posted on this path. The list counts as view-only just for the check below, whose
    // answer is not used, and gets its former state back on return.
    const QScopedValueRollback viewing(call.window.CanViewOnly, true);
    mayChange(call, Right::Insert);
}

constexpr auto openingItems = "table; key field; key value[+value name]";

}  // namespace

// One name stands twice because tabbed lists take the variant that looks at the entry window
// first.
extern const Commands listPostingCommands = {
    {"SaveToSanad", In::Lists, "table; key field; key value", "Posts the rows to a voucher", post, threePacked},
    {"SaveToSanadAvalDoreh", In::PlainLists, openingItems,
     "Posts the rows as opening entries, then runs the command in the parameters of the close event", postOpening,
     threePacked},
    {"SaveToSanadAvalDoreh", In::TabbedList, openingItems,
     "Posts the rows as opening entries unless the open data-entry window only shows, then runs the command in "
     "the parameters of the close event",
     postOpeningUnlessViewing, threePacked},
};

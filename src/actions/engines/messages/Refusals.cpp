/*
 * Checks the user's rights before a command runs and, where they are missing, shows why and stops
 * the script. Handlers wrapped by needs() pass through this check on each call, so they don't run
 * without the right.
 */
#include "actions/engines/messages/Refusals.h"

#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/TickPass.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"

namespace {

constexpr Phrase warning{u"هشدار", u"Warning", u"تحذير"}, rowNumber{u"رديف %1: ", u"Row %1: ", u"السطر %1: "};

struct Guarded {
    Right right;
    Handler handler;
};

void runGuarded(Call& call, const Guarded& command) {
    if (mayChange(call, command.right)) command.handler(call);
}

}  // namespace

void refuse(const Call& call, const Refusal& refusal) {
    // Rows count from 1 here; 0 means that the refusal concerns no row.
    const QString text = refusal.row > 0 ? rowNumber.text().arg(refusal.row) + refusal.text : refusal.text;
    ShowDialogBox(refusal.title.isEmpty() ? warning.text() : refusal.title, text, BoxIcon::Warning, BoxButtons::One);
    if (refusal.row > 0)
        call.window.focusCell(refusal.field, refusal.row);
    else if (!refusal.field.isEmpty())
        call.window.focusField(refusal.field);
    call.window.showProblem(text);
    call.stop();  // last: moving the cursor may run scripts, which start with open flags
}

bool hasRight(const Call& call, Right right) {
    const TUserAccess& may = call.window.UserAccess;
    const bool has = right == Right::Insert   ? may.CanInsert
                     : right == Right::Edit   ? may.CanEdit
                     : right == Right::Delete ? may.CanDelete
                                              : may.CanInsert || may.CanEdit || may.CanDelete;
    // A window that only shows overrides every right, even Any.
    return has && !call.window.CanViewOnly;
}

bool mayChange(const Call& call, Right right) {
    if (hasRight(call, right)) return true;
    TickPass* pass = call.form.Grid ? TickPass::over(*call.form.Grid) : nullptr;
    // While ticks are set for many rows, the first refusal marks the pass and goes on to the
    // message. Later ones find the mark and stop without a message, so the user isn't told once
    // for each row.
    if (pass && std::exchange(pass->isForbidden, true)) return call.stop(), false;
    refuse(call, {call.window.CanViewOnly ? phrases::onlyShows.text() : messageText(messages::noRight)});
    return false;
}

Handler needs(Right right, Handler handler) {
    // The right is bound to the handler now but checked when the command runs, for the window of
    // that call.
    return with(runGuarded, {right, std::move(handler)});
}

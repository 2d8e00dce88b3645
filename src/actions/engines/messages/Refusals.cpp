#include "actions/engines/messages/Refusals.h"

#include "actions/engines/messages/SharedPhrases.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"

namespace {

constexpr Phrase warning{u"هشدار", u"Warning", u"تحذير"}, rowNumber{u"رديف %1: ", u"Row %1: ", u"السطر %1: "};

}  // namespace

void refuse(const Call& call, const Refusal& refusal) {
    const QString text = refusal.row > 0 ? rowNumber.text().arg(refusal.row) + refusal.text : refusal.text;
    ShowDialogBox(refusal.title.isEmpty() ? warning.text() : refusal.title, text, BoxIcon::Warning, BoxButtons::One);
    if (refusal.row > 0)
        call.window.focusCell(refusal.field, refusal.row);
    else if (!refusal.field.isEmpty())
        call.window.focusField(refusal.field);
    call.window.showProblem(text);
    call.stop();  // last: moving the cursor may run scripts, which start with open flags
}

bool mayChange(const Call& call, Right right) {
    const TUserAccess& access = call.window.UserAccess;
    const bool has = right == Right::Insert ? access.CanInsert
                     : right == Right::Edit ? access.CanEdit
                                            : access.CanDelete;
    if (has && !call.window.CanViewOnly) return true;
    refuse(call, {call.window.CanViewOnly ? phrases::onlyShows.text() : messageText(messages::noRight)});
    return false;
}

bool confirm(const QString& question, const QString& title, BoxIcon icon) {
    return ShowDialogBox(title, question, icon, BoxButtons::YesNo, 1) == AnswerYes;
}

// Commands that lead from a document to its voucher, or to another form.
#include "actions/Command.h"
#include "actions/library/Library.h"
#include "forms/document/DocumentCall.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

// Passes the three parameters on unread to the library's action of the same name, so their format
// is a matter of that action.
void showVoucher(Call& call) {
    RunAction(call.window, "GoToArtikl", call.p1, call.p2, call.p3, call.result);
}

void openDefinition(Call& call) {
    // The two words are passed on literally; anything else is taken as the name of a value, so
    // "Master.SubjectCode" becomes the header's account. The comparison is case-sensitive: "new"
    // would be looked up as a name.
    const bool isWord = call.p2 == u"New" || call.p2 == u"Last";
    call.result = ShowObject(call.p1, isWord ? call.p2 : call.value(call.p2), call.p3, call.form.filter);
}

}  // namespace

extern const Commands documentJumpCommands = {
    {"GoToArtikl", In::Documents, "voucher form; voucher number[-line code]; True to edit[-year]",
     "Opens the voucher at the document's line", showVoucher},
    {"ShowSanad", In::Documents, "definition; New, Last or a value; second option",
     "Opens a definition; the result is its answer", openDefinition},
    {"LoadSanadNum", In::Documents, "value", "Takes the value as the voucher of the last save",
     [](DocumentCall& call) { call.view.LastSanadNum() = int(CleanTextToInt64(call.value(call.p1))); }},
};

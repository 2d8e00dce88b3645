/*
 * Ties a command's call to the list it runs in, and reads yes-or-no values from script text.
 */
#include "forms/list/ListCall.h"

#include "actions/ScriptError.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

// The cast to a reference throws std::bad_cast if the window is no ListHost. `state` is bound
// through `list`, which is therefore declared first.
ListCall::ListCall(Call& call) : Call(call), list(dynamic_cast<ListHost&>(call.window)), state(list.state) {}

void ListCall::stopAll() const {
    scriptState().ScriptContinue = scriptState().ListActionsEnabled = false;
}

bool switchValue(const QString& text) {
    static constexpr Phrase noSwitch{u"«%1» نه True است و نه False", u"\"%1\" is neither True nor False",
                                     u"«%1» ليس True ولا False"};
    const QString word = text.trimmed();
    if (sameName(word, u"True") || sameName(word, u"False")) return sameName(word, u"True");
    if (const auto number = textToNumber(word)) return *number != 0;
    throw ScriptError(noSwitch.text().arg(text));
}

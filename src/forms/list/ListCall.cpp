#include "forms/list/ListCall.h"

#include "session/Session.h"

ListCall::ListCall(Call& call) : Call(call), list(dynamic_cast<ListHost&>(call.window)), state(list.state) {}

void ListCall::stopAll() const {
    scriptState().ScriptContinue = scriptState().ListActionsEnabled = false;
}

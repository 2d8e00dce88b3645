#include "session/Session.h"

#include "session/NumberFormat.h"

namespace {

struct ProgramState {
    Session session;
    ScriptState script;
    PostingState posting;
    PrintState print;
    NumberFormat numbers;
};

ProgramState& state() {
    static ProgramState everything;
    return everything;
}

}  // namespace

Session& session() {
    return state().session;
}
ScriptState& scriptState() {
    return state().script;
}
PostingState& postingState() {
    return state().posting;
}
PrintState& printState() {
    return state().print;
}
NumberFormat& numberFormat() {
    return state().numbers;
}

void resetProgramState() {
    state() = ProgramState();
}

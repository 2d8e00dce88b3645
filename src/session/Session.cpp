#include "session/Session.h"

#include "session/NumberFormat.h"

namespace {

struct ProgramState {
    Session session;
    ScriptState script;
    FilterState filter;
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
FilterState& filterState() {
    return state().filter;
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

// Commands that copy values, by their names.
#include "actions/Command.h"

namespace {

struct CopyRule {
    bool skipsEmpty = false;
};

void copyValue(Call& call, const CopyRule& rule) {
    // This returns before the check for emptiness, so `skipsEmpty` has no effect on a text given
    // with "*".
    if (call.p3 == u"*") return call.form.SetSqlValue(call.p1, call.p2);
    // With a comma in p1, all three names come from there: "A,B,C" copies B to A and takes the
    // result from C.
    const Items items = call.p1.contains(u',') ? itemsOf(call.p1, u",") : Items({call.p1, call.p2, call.p3});
    // Read before the copy, so a result that names the target gives its old value.
    if (!items.value(2).isEmpty()) call.result = call.value(items[2]);
    if (!rule.skipsEmpty || !call.value(items[1]).isEmpty()) call.form.CopyValue(items[0], items[1]);
}

constexpr auto parameters = "target; source; value name of the result, or \"*\"";

}  // namespace

extern const Commands copyValueCommands = {
    {"SetVariable", In::Library | In::Entries, parameters, "Copies a value; with \"*\" the source is the text itself",
     with(copyValue, {})},
    {"SetVariableIf", In::Entry, parameters,
     "Copies a value unless it is empty; with \"*\" the source is the text itself",
     with(copyValue, {.skipsEmpty = true})},
};

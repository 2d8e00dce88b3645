// How the guards of a data-entry window say no. They differ in what happens besides the message, which is a row:
//
//     call.result = call.value(call.p3);  // an exit script's result goes back into its cell
//     if (isSpent) reject(call, Refuse::chequeState, {.text = spent, .field = call.p2, .row = row});
#pragma once

#include "actions/engines/messages/Refusals.h"
#include "forms/entry/EntryCall.h"
#include "session/Services.h"

struct RefusalRule {
    bool stops = false;        // the script ends
    bool holdsCaret = false;   // Enter doesn't leave the refusal's field, or without one the cell of the event
    bool dropsValue = false;   // the result, and with it the cell that is being left, is emptied
    bool shutsGate = false;    // the further steps of the script do nothing
    bool keepsHidden = false;  // as a step of the load event: the window isn't shown
    BoxIcon icon = BoxIcon::Warning;
};

namespace Refuse {
inline constexpr RefusalRule chequeState{.stops = true, .holdsCaret = true, .dropsValue = true};
inline constexpr RefusalRule duplicate{.holdsCaret = true, .dropsValue = true, .shutsGate = true};
inline constexpr RefusalRule saveCheck{.stops = true};
inline constexpr RefusalRule loadCheck{.stops = true, .keepsHidden = true};
inline constexpr RefusalRule info{.stops = true, .icon = BoxIcon::Information};
inline constexpr RefusalRule holdOnly{.holdsCaret = true, .dropsValue = true};
inline constexpr RefusalRule holdAndStop{.stops = true, .holdsCaret = true};
inline constexpr RefusalRule tellOnly{};
}  // namespace Refuse

// A refusal without a text is silent. Its row is named below the text; outside the scripts of columns the cursor goes
// there.
void reject(const EntryCall& call, const RefusalRule& rule, const Refusal& refusal = {});

// False: a row above the last one, or the only one, lacks a required value. It was named, and the script is stopped.
bool rowsCanBeSaved(const EntryCall& call);
void rejectIncompleteRow(const EntryCall& call, int row);  // names it and its first missing value

// One card payment at the terminal of the settings, behind a window that can cancel it. Only a readable approval of
// this very amount counts as approved; whatever leaves a doubt is unknown.
#pragma once

#include "comm/terminal/PosInterface.h"
#include "toolkit/values/Amount.h"

struct CardOutcome {
    enum Kind { Approved, Refused, Unknown } kind = Unknown;
    QString note = {};          // the terminal's words, with the reference number of an approval
    Amount taken = {};          // by the terminal's report; 0: it reports no amount
    bool wasCancelled = false;  // the cashier gave up, and the terminal has said nothing since
};

// DeviceError when there is no library or no address: nothing has reached the terminal then. What the terminal says
// once the window is closed comes to `late`, in the program's own thread.
inline constexpr int cardPaymentMs = 120000;
CardOutcome payByCard(int amount, int timeoutMs = cardPaymentMs, std::function<void(const CardOutcome&)> late = {});

CardOutcome outcomeOf(const TPosEventArgs& answer, int amount);

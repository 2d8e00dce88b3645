// One card payment at the terminal of the settings, behind a window that can cancel it. Only a readable approval of
// this very amount counts as approved; whatever leaves a doubt is unknown.
#pragma once

#include "comm/terminal/PosInterface.h"

struct CardOutcome {
    enum Kind { Approved, Refused, Unknown } kind = Unknown;
    QString note = {};  // the terminal's words, with the reference number of an approval
};

// DeviceError when there is no library or no address: nothing has reached the terminal then.
CardOutcome payByCard(int amount, int timeoutMs = 120000);

CardOutcome outcomeOf(const TPosEventArgs& answer, int amount);

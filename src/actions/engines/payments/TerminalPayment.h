// Takes an amount at the card terminal, with the questions around it. The payment stands in the list of unsaved ones
// from the moment when it is sent; whoever stores what it paid takes it off.
#pragma once

#include "actions/Call.h"
#include "toolkit/values/Amount.h"

struct TerminalPayment {
    QString id = {};    // empty: nothing was sent
    Amount taken = {};  // as the terminal reports it, which may be another amount than was asked for
};

// When it took nothing, the user knows why, and the script is stopped.
TerminalPayment takeAtTerminal(const Call& call, const QString& amount, const QString& payer);

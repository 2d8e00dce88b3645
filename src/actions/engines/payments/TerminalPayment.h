// Takes an amount at the card terminal, with the questions around it. The payment stands in the list of unsaved ones
// from the moment when it is sent; whoever stores what it paid takes it off.
#pragma once

#include "actions/Call.h"
#include "toolkit/values/Amount.h"

struct TerminalPayment {
    QString id = {};    // empty: no payment was sent, or the terminal refused
    Amount taken = {};  // amount that the terminal reports; another may have been asked for
    bool wasSent = false;
};

// When it took nothing, the user knows why, and the script is stopped. What a refusal means for the document is told
// with it.
TerminalPayment takeAtTerminal(const Call& call, const QString& amount, const QString& payer,
                               const QString& ifRefused = {});

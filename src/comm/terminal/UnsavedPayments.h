// What this machine's card terminal has taken for documents that aren't stored yet. It outlasts the window and the
// program, so that nobody pays twice.
#pragma once

#include "toolkit/values/Amount.h"

void notePayment(const Amount& amount);
void settlePayment(const Amount& amount);     // its document is stored
QString timeOfPayment(const Amount& amount);  // "14:05" of the last 24 hours; empty: there is none

// What this machine's card terminal has taken for documents that aren't stored yet. It outlasts the window and the
// program, so that nobody pays twice.
#pragma once

#include "toolkit/values/Amount.h"

struct UnsavedPayment {
    QString time, payer;  // "14:05", and whose sale it was then
};

void notePayment(const Amount& amount, const QString& payer);
void settlePayment(const Amount& amount, const QString& payer);  // its document is stored

// Of the last 24 hours. The payer's own comes first, then anybody's: a sale that wasn't saved may be entered again for
// the right customer.
std::optional<UnsavedPayment> unsavedPayment(const Amount& amount, const QString& payer);

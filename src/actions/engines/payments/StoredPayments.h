// Card payments of stored documents. The header's column CardPaid holds the field of the card amount, then id and
// amount of each payment. An example is "C3 2026-12-28T14:05:00.120=10000;…".
#pragma once

#include "toolkit/values/Amount.h"

#include <QString>

#include <utility>
#include <vector>

std::vector<std::pair<QString, Amount>> paymentsIn(const QString& column);

// Makes the card payments of deleted, voided or replaced documents free for another sale. `documents`: SQL condition.
// `keepsHeaders`: the headers stay, without their payments.
void releasePayments(const QString& documents, bool keepsHeaders);

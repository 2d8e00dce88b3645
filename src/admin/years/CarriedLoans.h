// Carries staff loans into the next year's books, which began as a copy of the open ones. Loans and repayments that the
// open year has had since the copy are added there. Terms of a loan that were changed in the new year stay.
#pragma once

#include <QString>

struct NextYear;

void carryLoans(const NextYear& next, const QString&);

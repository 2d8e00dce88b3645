// Carries staff loans into the next year's books, which began as a copy of the open ones. Loans and repayments that the
// open year has had since then count there, too. Terms that were changed in the new year stay.
#pragma once

#include <QString>

struct NextYear;

void carryLoans(const NextYear& next, const QString&);

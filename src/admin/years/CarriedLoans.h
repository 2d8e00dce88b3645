// Staff loans in the next year's books, which began as a copy of the open ones: what the open year has lent, and what
// its payroll sheets have taken or given back since, counts there too. Terms that were changed there stay.
#pragma once

#include <QString>

struct NextYear;

void carryLoans(const NextYear& next, const QString&);

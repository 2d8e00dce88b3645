// Staff loans in the next year's books, which began as a copy of the open ones: what the open year has lent, and what
// its payroll sheets have taken or given back since, counts there too. Terms that were changed there stay.
#pragma once

#include "sqlserver/Connection.h"

void carryLoans(sqlserver::Connection& newBooks, const QString& year);

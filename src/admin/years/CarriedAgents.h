// Whose customers they are, where only the last invoice says it: the next year's books have none of these. What stands
// in the customers' own data comes with them.
#pragma once

#include "sqlserver/Connection.h"

void carryAgents(sqlserver::Connection& newBooks, const QString& year);

// What not every shop has: representatives, freight on purchases, customers who owe dollars, batches, serial numbers,
// orders and delivery notes. All of it is laid over the finished year, so that the year itself stays the same.
#pragma once

#include "sqlserver/Connection.h"

void addOtherBusiness(sqlserver::Connection& company);

// A year of business for trying out and for benchmarks: people, goods, invoices, receipts, payments and cheques with
// their vouchers. The same number of lines always gives the same books.
#pragma once

#include "sqlserver/Server.h"

void addBook(sqlserver::Server& server, int voucherLines, int items = 0,  // 0: as many as suit the lines
             bool allBusiness = false);

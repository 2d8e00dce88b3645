// Invoices and their rows that are copied without their keys, one table at a time and in either order. A row names its
// invoice by a key that means another invoice here, so it waits under the negative of that key until its header has
// come.
#pragma once

#include "admin/tables/TableCopy.h"

bool isInvoiceTable(const QString& table);

// Copies rows of any table as copyTable() does, with new keys. Rows of invoices find their headers again.
qint64 copyWithNewKeys(sqlserver::Connection& source, sqlserver::Connection& target, TableCopy copy);

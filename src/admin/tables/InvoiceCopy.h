// Copies invoices and their rows into other books under new keys, one table at a time and in either order. A row names
// its invoice by the old key, which another invoice may have there. So it waits under the negative key until its header
// is copied.
#pragma once

#include "admin/tables/TableCopy.h"

bool isInvoiceTable(const QString& table);

// Copies rows of any table with new keys. Rows of invoices are linked to their headers again.
qint64 copyWithNewKeys(sqlserver::Connection& source, sqlserver::Connection& target, TableCopy copy);

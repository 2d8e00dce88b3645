// Copies of earlier voucher lines in the table AllDocuments, from which the former states of a voucher can be read. The
// marker C:\AllDocuments.bin switches the copying off.
#pragma once

#include "posting/vouchers/VoucherRows.h"

// False: the table has no history.
bool copyToHistory(const QString& table, const QString& condition, RowTarget target);

QString historyTable();  // AllDocuments, with the name of the database that holds it

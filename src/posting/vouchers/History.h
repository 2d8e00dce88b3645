// Voucher lines are copied to AllDocuments before they lose their amounts, and when a new year's opening is posted.
// Marker C:\AllDocuments.bin switches that off.
#pragma once

#include "posting/vouchers/VoucherRows.h"

// False when the table has no history.
bool copyToHistory(const QString& table, const QString& condition, RowTarget target);

QString historyTable();  // AllDocuments, with the catalog that holds it

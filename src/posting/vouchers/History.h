// Voucher lines are copied to the table AllDocuments before they lose their amounts, and when a new year's opening is
// posted. The marker C:\AllDocuments.bin switches these copies off.
#pragma once

#include "posting/vouchers/VoucherRows.h"

// False if there is no history for the table.
bool copyToHistory(const QString& table, const QString& condition, RowTarget target);

QString historyTable();  // AllDocuments, with the name of the database that holds it

// Copies of earlier voucher lines in the table AllDocuments, from which the former states of a voucher can be read. The
// marker C:\AllDocuments.bin switches the copying off.
#pragma once

#include "posting/vouchers/VoucherRows.h"

// True: the lines were copied, or copying is switched off. False: `table` has no history.
bool copyToHistory(const QString& table, const QString& condition, RowTarget target);

QString historyTable();  // AllDocuments, with the main catalog's name in front if it lies there

// Invoices of the active year that disagree with their rows or their vouchers, in the findings window.
#pragma once

#include "toolkit/query/ZyQuery.h"

enum class CheckScope { Invoices, VouchersToo };

void checkInvoices(const QString& kinds, CheckScope scope = CheckScope::Invoices);  // kinds that are posted: "9-10-11"

// Lines that stand in a voucher too often, and how often: typed ones, and more of a document than it has such rows. A
// receipt from several payers has no rows but its lines. A cheque that bounced may be collected again on the same day.
TZyQuery repeatedLines(const QString& lines);

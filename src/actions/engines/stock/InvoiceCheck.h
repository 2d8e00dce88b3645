// Invoices of the active year that disagree with their rows or their vouchers, in the findings window.
#pragma once

#include <QString>

enum class CheckScope { Invoices, VouchersToo };

void checkInvoices(const QString& kinds, CheckScope scope = CheckScope::Invoices);  // kinds that are posted: "9-10-11"

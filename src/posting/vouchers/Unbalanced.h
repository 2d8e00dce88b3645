// Vouchers of the active year whose debits and credits differ, since a draft may be saved unbalanced.
#pragma once

#include <QStringList>

QStringList unbalancedVouchers(const QString& condition);  // voucher numbers; only lines that meet the condition count

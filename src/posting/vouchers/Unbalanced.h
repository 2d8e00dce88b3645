// Vouchers of the active year whose debits and credits differ: a draft may be saved so.
#pragma once

#include <QStringList>

QStringList unbalancedVouchers(const QString& condition);  // numbers; only lines that meet the SQL condition count

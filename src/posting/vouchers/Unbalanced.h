#pragma once

#include <QStringList>

// Numbers of the active year's vouchers whose debits and credits differ. `condition`: SQL for the lines that count;
// "1=1" for all.
QStringList unbalancedVouchers(const QString& condition);

#pragma once

#include <QStringList>

// Numbers of the active year's vouchers whose debits and credits differ. `condition`: SQL for the lines that count.
QStringList unbalancedVouchers(const QString& condition);

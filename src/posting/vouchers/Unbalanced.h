#pragma once

#include <QStringList>

// Numbers of the active year's vouchers whose debits and credits differ, as drafts may. `condition`: SQL for the lines
// that count.
QStringList unbalancedVouchers(const QString& condition);

// Finds vouchers of the active year whose debits and credits differ. Drafts may be saved like that.
#pragma once

#include <QStringList>

// Returns the numbers of these vouchers. `condition`: SQL for the lines that count.
QStringList unbalancedVouchers(const QString& condition);

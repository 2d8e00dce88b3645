// Closing lines: voucher lines by which somebody has closed a year by hand, emptying its accounts. They have a period
// code of their own. Ledgers and trial balances show closing lines; balances of debtors, profits and the next year's
// opening leave them out.
#pragma once

#include <QString>

inline const QString closingPeriod = QStringLiteral("150");
// SQL condition that leaves closing lines out, for voucher lines of a single year.
inline const QString lineIsNoClosing = QStringLiteral("IsNull(AvalDoreh,'')<>'150'");

// SQL condition that leaves out the active year's closing lines, for sums over all years. Closing lines of former years
// count, since the next year's opening makes up for them. While the active year isn't closed, the condition is "1=1",
// so that balances are summed from an index alone; so it is for tables other than the voucher lines and their view.
QString countsInBalances(const QString& table = QStringLiteral("Documents"));

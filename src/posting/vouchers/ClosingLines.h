// Closing lines: voucher lines that empty the accounts at the end of a year, typed by somebody who closes the year by
// hand. They have a period code of their own. Ledgers show them, but profits, the next year's opening, and the balances
// of customers and suppliers leave them out.
#pragma once

#include <QString>

inline const QString closingPeriod = QStringLiteral("150");
// SQL condition that leaves closing lines out, for voucher lines of a single year.
inline const QString lineIsNoClosing = QStringLiteral("IsNull(AvalDoreh,'')<>'150'");

// SQL condition for sums over all years, which leaves out the active year's closing lines. Closing lines of former
// years count: they bring accounts to zero before the next year's opening books the balances again. The condition
// is "1=1" if there is nothing to leave out, which lets the server sum from an index alone, and for every `table` but
// Documents and DocumentsInfo.
QString countsInBalances(const QString& table = QStringLiteral("Documents"));

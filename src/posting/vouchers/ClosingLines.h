// A year that somebody has closed by hand: vouchers that empty its accounts. Their lines have a period code of their
// own. Ledgers and trial balances show them; whatever says who owes what, what was earned or what the next year begins
// with leaves them out.
#pragma once

#include <QString>

inline const QString closingPeriod = QStringLiteral("150");
inline const QString lineIsNoClosing = QStringLiteral("IsNull(AvalDoreh,'')<>'150'");  // SQL for lines of one year

// The same for lines of all years that the books hold: a year that was closed earlier is behind its next one's opening.
// Where nobody has closed the active year it asks nothing of a line, so that balances are summed from an index alone.
// Any other table than that of the lines or its view is asked nothing, either.
QString countsInBalances(const QString& table = QStringLiteral("Documents"));

// Fields of stored papers whose names in the books don't say what they hold.
#pragma once

#include <QString>

// Money in the header of an invoice or return, in the words of the view InvoiceMoney. A form may keep its card payments
// in a field of its own instead of byBank: CardMoney::field names it.
namespace invoiceMoney {
inline const QString total = QStringLiteral("C1");      // what the paper comes to
inline const QString inCash = QStringLiteral("C2");     // paid with it in cash
inline const QString byBank = QStringLiteral("C3");     // paid with it by card or transfer
inline const QString onAccount = QStringLiteral("C5");  // rest that stands on the party's account
}  // namespace invoiceMoney

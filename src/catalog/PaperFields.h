// Fields of stored papers whose names in the books don't say what they hold. Some hold one thing in this paper and
// another in that, and have a name for each.
#pragma once

#include <QString>

// Money in the header of an invoice or return, in the words of the view InvoiceMoney. A form may keep its card payments
// in a field of its own instead of byBank: CardMoney::field names it.
namespace invoiceMoney {
inline const QString total = QStringLiteral("C1");      // what the paper comes to
inline const QString inCash = QStringLiteral("C2");     // paid with it in cash
inline const QString byBank = QStringLiteral("C3");     // paid with it by card or transfer
inline const QString otherwise = QStringLiteral("C4");  // paid in a third way, in forms that only shops have
inline const QString onAccount = QStringLiteral("C5");  // rest that stands on the party's account
}  // namespace invoiceMoney

// Papers that the goods of a row come from.
namespace goodsFrom {
inline const QString order = QStringLiteral("FC17");    // number of the order that the row delivers
inline const QString invoice = QStringLiteral("FC17");  // in a return: number of the invoice that had billed the goods
// Ids of the delivery notes that an invoice bills, or of the invoices that a note hands out, joined by "-".
inline const QString papers = QStringLiteral("FC20");
}  // namespace goodsFrom

// The order's line that a row delivers. A return keeps the same about the invoice's line.
namespace orderLine {
inline const QString party = QStringLiteral("FC10");
inline const QString partyName = QStringLiteral("FC11");
inline const QString day = QStringLiteral("FC13");
inline const QString ordered = QStringLiteral("FC14");
inline const QString delivered = QStringLiteral("FC15");  // by other papers
inline const QString left = QStringLiteral("FC16");
}  // namespace orderLine

// A transfer has a row for each of its two stores, which names the other one.
namespace otherStore {
inline const QString code = QStringLiteral("FC18");
inline const QString name = QStringLiteral("FC19");
}  // namespace otherStore

// Day on which a batch of goods expires, in lists of stock movements.
inline const QString expiryDay = QStringLiteral("FC17");

// Abbreviation by which a row's item was found, in forms that only shops have.
inline const QString itemAbbreviation = QStringLiteral("FC10");

// Row of a deal between two currencies: units of one come in for units of the other. The deal's voucher line keeps them
// without "Bed" in front.
namespace dealRow {
inline const QString number = QStringLiteral("BedF1");  // orders the deals
inline const QString currencyIn = QStringLiteral("BedF18");
inline const QString unitsIn = QStringLiteral("BedF20");
inline const QString currencyOut = QStringLiteral("BedF2");
inline const QString unitsOut = QStringLiteral("BedF12");
inline const QString rate = QStringLiteral("BedF28");
inline const QString unitsInBase = QStringLiteral("BedF17");  // what the deal is worth in the base currency
inline const QString baseRateIn = QStringLiteral("BedF19");   // rates of both currencies to the base currency
inline const QString baseRateOut = QStringLiteral("BedF21");
inline const QString heldIn = QStringLiteral("BedF46");  // units that the office holds of both currencies
inline const QString heldOut = QStringLiteral("BedF48");
inline const QString averageIn = QStringLiteral("BedF49");  // average rates at which it holds them
inline const QString averageOut = QStringLiteral("BedF47");
inline const QString average = QStringLiteral("BedF44");  // average rate that the deal is compared with
inline const QString gain = QStringLiteral("BedF45");     // by that comparison
}  // namespace dealRow

// What is written on a cheque, in the rows of papers with cheques.
namespace onCheque {
inline const QString number = QStringLiteral("FC16");
inline const QString due = QStringLiteral("FC14");
inline const QString bank = QStringLiteral("FC12");
inline const QString bankAccount = QStringLiteral("FC13");
inline const QString drawer = QStringLiteral("FC10");  // account of whoever gave it to us
inline const QString drawerName = QStringLiteral("FC11");
}  // namespace onCheque

// Meanings of column titles, in the words of this program's windows and of lists from elsewhere. "Stock" and "Counted"
// are both quantities, but never each other: in a count of the stock they stand side by side.
#pragma once

#include <QString>

enum TitleMeaning : unsigned {
    SaysCode = 1 << 0,
    SaysRowNumber = 1 << 1,
    SaysBarcode = 1 << 2,
    SaysItemName = 1 << 3,
    SaysAccountName = 1 << 4,
    SaysUnit = 1 << 5,
    SaysNote = 1 << 6,
    SaysQuantity = 1 << 7,
    SaysStock = 1 << 8,
    SaysCounted = 1 << 9,
    SaysPrice = 1 << 10,
    SaysPurchasePrice = 1 << 11,
    SaysSalePrice = 1 << 12,
    SaysTotal = 1 << 13,
    SaysDebit = 1 << 14,
    SaysCredit = 1 << 15,
    SaysGroup = 1 << 16,
    SaysMobile = 1 << 17,
    SaysTelephone = 1 << 18,
    SaysReorderLevel = 1 << 19,
    SaysBankAccount = 1 << 20,
    SaysLastName = 1 << 21,
    SaysPaid = 1 << 22,       // an amount where money is received or paid, but not that of a line with goods
    SaysVat = 1 << 24,        // VAT, or an amount with it
    SaysBank = 1 << 25,       // that of a cheque
    SaysWage = 1 << 26,       // what somebody earns, without allowances
    SaysReduction = 1 << 27,  // takes something off an amount
    SaysPieces = 1 << 28,     // may be the loose ones beside cartons
    SaysOther = 1 << 23,      // a figure that is none of these, such as a weight
};

QString bareTitle(const QString& title);        // without case, marks, articles, years and what stands in brackets
unsigned meaningsOf(const QString& bareTitle);  // 0 for unknown words
bool sayTheSame(unsigned meanings, unsigned others);
bool areWider(unsigned meanings, unsigned special);   // "Price" for a purchase price; also where both say the same
bool areRelated(unsigned meanings, unsigned others);  // a purchase price is a price

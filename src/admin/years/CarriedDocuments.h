// What is still open of the old year's orders, notes and instalment plans, in the next year's books. Orders and notes
// come with what is left as their quantities, plans whole. What was delivered, paid or corrected there stays, however
// often they come.
#pragma once

#include <QString>

struct NextYear;

void carryOrders(const NextYear& next, const QString& kinds);  // theirs; that of the invoices that deliver them
// Delivery notes and receipts of which something is left to bill.
void carryNotes(const NextYear& next, const QString& kinds);
void carryPlans(const NextYear& next, const QString& kind);

// The days of the customers' open debts, so that their aging goes on. Their amounts are in the opening voucher.
void carryDebts(const NextYear& next, const QString&);

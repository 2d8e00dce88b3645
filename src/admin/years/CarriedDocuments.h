// Carries open orders, notes and instalment plans into the next year's books: orders and notes with their remaining
// quantities, plans as a whole. Repeated runs leave deliveries, payments and corrections of the new year alone.
#pragma once

#include <QString>

struct NextYear;

void carryOrders(const NextYear& next, const QString& kinds);  // "kind of the orders; kind of their invoices"
// Carries delivery notes and receipts that aren't wholly billed yet.
void carryNotes(const NextYear& next, const QString& kinds);
void carryPlans(const NextYear& next, const QString& kind);

// Carries the days of customers' open debts, so that the aging of debts goes on. The amounts are in the opening
// voucher.
void carryDebts(const NextYear& next, const QString&);

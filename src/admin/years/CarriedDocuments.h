// Carries open orders, notes of unbilled goods and instalment plans into the next year's books: orders and notes with
// their remaining quantities, plans as a whole. Repeated runs leave deliveries, payments and corrections of the new
// year alone.
#pragma once

#include <QString>

struct NextYear;

// `kinds`: the orders' kind and that of the invoices that deliver them, as in "39;9".
void carryOrders(const NextYear& next, const QString& kinds);
// Carries notes of delivered and received goods that aren't wholly billed yet. `kinds`: their kinds, as in "28,40".
void carryNotes(const NextYear& next, const QString& kinds);
void carryPlans(const NextYear& next, const QString& kind);

// Carries customers' open debts with the days on which they arose, so that the new year knows their age. The opening
// voucher only has the balances.
void carryDebts(const NextYear& next, const QString&);

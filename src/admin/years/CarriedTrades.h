// What some kinds of business have open at the end of a year, in the next year's books. Each run brings it anew; what
// was done with it there stays. New books begin as a copy: what the open year had got from the one before goes.
#pragma once

#include <QString>

struct NextYear;

// Goods that customers have of ours, and we of others'. Their stock is in the opening stock.
void carryConsignments(const NextYear& next, const QString&);

// Pieces with serial numbers, as the open year leaves them.
void carryPieces(const NextYear& next, const QString&);

// Sale invoices that aren't paid in full. Their amounts are in the opening voucher.
void carryInvoices(const NextYear& next, const QString&);

// Days of leave that weren't taken; `perMonth` are earned in each month with attendance.
void carryLeave(const NextYear& next, const QString& perMonth);

// Each customer's representative, for those whose account names none.
void carryAgents(const NextYear& next);

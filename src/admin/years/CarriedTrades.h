// Carries what some kinds of business leave open at the end of a year, such as goods on consignment or leave that
// wasn't taken. A repeated run renews that, and leaves the new year's own documents alone.
#pragma once

#include <QString>

struct NextYear;

// Carries goods on consignment: which customers have ours, and whose goods we have.
void carryConsignments(const NextYear& next, const QString&);

// Carries pieces with serial numbers. A piece that has already moved in the new year stays as it is there.
void carryPieces(const NextYear& next, const QString&);

// Carries sale invoices that aren't paid in full, so that the new year's payments can settle them. The opening voucher
// only has the customers' balances.
void carryInvoices(const NextYear& next, const QString&);

// Carries the days of leave that employees have left. `perMonth`: days that a month with attendance earns them.
void carryLeave(const NextYear& next, const QString& perMonth);

// Carries the sales representatives of customers whose accounts name none. They are known from former invoices, which
// the new year's books lack.
void carryAgents(const NextYear& next);

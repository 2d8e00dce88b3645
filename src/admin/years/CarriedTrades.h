// Carries the open matters of some kinds of business into the next year's books. Repeated runs renew them, and leave
// the new year's own work on them alone. New books begin as a copy, so matters from the year before are taken out.
#pragma once

#include <QString>

struct NextYear;

// Carries goods on consignment: our goods at customers', and others' goods with us. The opening stock has their
// quantities.
void carryConsignments(const NextYear& next, const QString&);

// Carries pieces with serial numbers, as the open year leaves them.
void carryPieces(const NextYear& next, const QString&);

// Carries sale invoices that aren't paid in full. Their amounts are in the opening voucher.
void carryInvoices(const NextYear& next, const QString&);

// Carries days of leave that weren't taken. `perMonth`: days earned in each month with attendance.
void carryLeave(const NextYear& next, const QString& perMonth);

// Carries the representatives of customers whose account names none.
void carryAgents(const NextYear& next);

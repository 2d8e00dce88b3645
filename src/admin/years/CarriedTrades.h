// What some kinds of business have open at the end of a year, in the next year's books. Each run brings it anew; what
// was done with it there stays. New books begin as a copy: what the open year had got from the one before goes.
#pragma once

#include "sqlserver/Connection.h"

// Goods that customers have of ours, and we of others'. Their stock is in the opening stock.
void carryConsignments(sqlserver::Connection& newBooks, const QString& year);

// Pieces with serial numbers, as the open year leaves them.
void carryPieces(sqlserver::Connection& newBooks, const QString& year);

// Sale invoices that aren't paid in full. Their amounts are in the opening voucher.
void carryInvoices(sqlserver::Connection& newBooks, const QString& year);

// Days of leave that weren't taken; `perMonth` are earned in each month with attendance.
void carryLeave(sqlserver::Connection& newBooks, const QString& year, const QString& perMonth);

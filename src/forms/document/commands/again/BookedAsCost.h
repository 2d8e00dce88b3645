// Costs that are paid as an expense, though a bill or the payroll sheet has booked them: they would count again, and
// the supplier or the staff would be owed for ever.
#pragma once

#include "actions/engines/payments/PaidBefore.h"

// Names what the payment to this account of costs may be for, with the paper that has it: "City Power 417,300
// (Purchase 3)". The amount must be exactly what is still owed: for a bill that has nothing but services; or, at the
// account that the payroll sheet has debited, for one person's pay or that of all. Goods and other costs often have the
// same round sums. Another branch's bill isn't meant.
QStringList bookedAsCost(const Payment& payment, const QString& centre);

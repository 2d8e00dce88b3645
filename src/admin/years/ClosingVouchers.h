// Vouchers by which somebody has closed the open year by hand. The next year would begin empty after them, so the user
// is asked whether they close the year. Then their lines get the period code that balances leave out.
#pragma once

#include "admin/years/CarryOver.h"

void askForClosingVouchers(const CarryRules& rules);

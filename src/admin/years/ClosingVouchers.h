// Vouchers that somebody typed to close the open year himself. The next year would begin empty behind them, so the user
// is asked whether they are that, and their lines get the period code that balances leave out.
#pragma once

#include "admin/years/CarryOver.h"

void askForClosingVouchers(const CarryRules& rules);

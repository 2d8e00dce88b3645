// Vouchers by which somebody has closed the open year by hand, which could let the next year begin empty. The user is
// asked about them. If he agrees, their lines get the period code of closing lines, which the opening leaves out.
#pragma once

#include "admin/years/CarryOver.h"

// `bySelf`: he isn't asked again about vouchers for which he has answered No.
void askForClosingVouchers(const CarryRules& rules, bool bySelf);

// Vouchers whose lines no command may change or delete: final ones, and those that another user works on.
#pragma once

#include "actions/Call.h"

QString whyHeld(int voucher);    // empty: no other user works on it
QString whyClosed(int voucher);  // empty: the user may change it
// False: the user was told why not, and the script is stopped.
bool mayChangeVoucher(const Call& call, int voucher);
bool mayChangeLines(const Call& call, const QString& condition);  // all vouchers of the year with such lines

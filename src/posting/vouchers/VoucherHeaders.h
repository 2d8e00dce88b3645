// Completes the header of a voucher after its lines were written: who made it, who changed it last, its running number.
// In network mode the saving user holds the voucher afterwards, until LockSanad releases it.
#pragma once

#include "posting/vouchers/VoucherSeries.h"
#include "toolkit/table/ZyColumn.h"

// Completes a voucher's header. A new voucher gets the working date.
void SaveSanad(const VoucherSeries& series, int number, TFormMode mode, const QString& time);

QString voucherClass();  // the user's class, which may number its own vouchers, as three digits

// Completes the header of a voucher after its lines were written: who made it, who changed it last, its running number.
// In network mode the saving user then holds the voucher until it is released (VoucherLocks.h).
#pragma once

#include "posting/vouchers/VoucherSeries.h"
#include "toolkit/table/ZyColumn.h"

// With the mode FmNewMode the voucher gets the WorkingDate that the user has chosen, else it keeps its date.
void SaveSanad(const VoucherSeries& series, int number, TFormMode mode, const QString& time);

QString voucherClass();  // the user's class as three digits; with the option NumbersByClass, voucher headers contain it

// Voucher numbers begin anew each fiscal year, and count separately in a store that has its own vouchers. A number is
// taken together with its header in one transaction, so that two users don't get the same one. If no number is wanted,
// the voucher gets the one after the highest that has lines. A header without lines that has this number is used again,
// unless it is closed or another user holds it.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

QString bookingDate(const QString& given);  // the working date if `given` is blank

// Takes the voucher `number`, or a later one if another user holds it; for 0 the next free one. Creates its header if
// it is missing. Returns the number that was taken; 0: none, as when the date is refused.
int NewSanad(const VoucherSeries& series, int number, const QString& date);
// Takes a voucher for further lines, but creates no header. Returns `number`, or for 0 the last voucher's number. If
// another user holds that voucher, the nearest earlier number that is free is taken instead.
int NewSanadUnLock(const VoucherSeries& series, int number);

// A voucher number that was taken. 0: none was, and `refusal` may say why.
struct VoucherNumber {
    int number = 0;
    QString refusal{};
    // The wanted date or else the working date, unless an administrator has assigned one to the number. If the voucher
    // existed before, its header may have another date.
    QString date{};
};
// Like NewSanad(), but inside the caller's transaction, so that a refusal isn't shown, but returned.
VoucherNumber takeVoucher(const VoucherSeries& series, int number, const QString& date);
int lastVoucherNumber(const VoucherSeries& series);  // highest number among the voucher lines

bool isInFiscalYear(const QString& date);
QString firstDayOfYear();

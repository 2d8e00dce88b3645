// Voucher numbers begin anew each fiscal year, and count separately in a store that has its own vouchers. A number is
// taken together with its header in one transaction, so two users never get the same number. The next number follows
// the voucher lines, not the headers: a header without lines is used again, with a new date, unless it was closed.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

QString bookingDate(const QString& given);  // the working date if `given` is blank

// Creates a voucher header, or takes an existing one. `number` 0: the next free number. Returns 0 if the date is
// refused.
int NewSanad(const VoucherSeries& series, int number, const QString& date);
int NewSanadUnLock(const VoucherSeries& series, int number);  // a voucher to append lines to; no header is created

// Takes a voucher number inside the caller's transaction. A refusal isn't shown, but returned.
struct VoucherNumber {
    int number = 0;
    QString refusal{};
    QString date{};  // the voucher's date, which an administrator may have assigned
};
VoucherNumber takeVoucher(const VoucherSeries& series, int number, const QString& date);
int lastVoucherNumber(const VoucherSeries& series);  // highest number among the voucher lines

bool isInFiscalYear(const QString& date);
QString firstDayOfYear();

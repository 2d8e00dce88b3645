// Voucher numbers begin anew each fiscal year, and count separately in a store that has its own vouchers. A number is
// taken together with its header in one transaction, so two users never get the same number. The next number follows
// the highest one that has lines, so headers without lines needn't leave gaps.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

QString bookingDate(const QString& given);  // the working date if `given` is blank

// Takes the voucher `number`, or the next free one for 0, and creates its header if it is missing. Returns the number
// that was taken; 0: the date is refused.
int NewSanad(const VoucherSeries& series, int number, const QString& date);
// Number of a voucher to which lines can be appended. `number` 0: the last one. No header is created.
int NewSanadUnLock(const VoucherSeries& series, int number);

// A voucher number that was taken, or the reason why none was.
struct VoucherNumber {
    int number = 0;
    QString refusal{};
    QString date{};  // the voucher's date, which may be one that an administrator has assigned
};
// Like NewSanad(), but inside the caller's transaction, so that a refusal isn't shown, but returned.
VoucherNumber takeVoucher(const VoucherSeries& series, int number, const QString& date);
int lastVoucherNumber(const VoucherSeries& series);  // highest number among the voucher lines

bool isInFiscalYear(const QString& date);
QString firstDayOfYear();

// Voucher numbers count in one fiscal year, those of a store in that store. A number is taken together with its header
// in one transaction, so two users never get the same one. The next number follows the voucher lines, not the headers:
// a header without lines is used again, with a new date, unless it was closed.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

QString bookingDate(const QString& given);  // the working date when it is blank

// 0 asks for the next one; answers 0 when the date is refused.
int NewSanad(const VoucherSeries& series, int number, const QString& date);
int NewSanadUnLock(const VoucherSeries& series, int number);  // to append to: no header is made

// The same for callers that hold a transaction: nothing is shown, the refusal comes back.
struct VoucherNumber {
    int number = 0;
    QString refusal{};
    QString date{};  // an administrator may have given the number one of its own
};
VoucherNumber takeVoucher(const VoucherSeries& series, int number, const QString& date);
int lastVoucherNumber(const VoucherSeries& series);  // by the voucher lines

bool isInFiscalYear(const QString& date);  // the active one
QString firstDayOfYear();

// Voucher numbers count in one fiscal year, those of a store in that store. A number is taken together with its header
// in one transaction, so two users never get the same one. The next number follows the voucher lines, not the headers:
// a header without lines is used again, with a new date, unless it was closed.
#pragma once

#include <QString>

class TZyQuery;

int NewSanad(const QString& table, int number);  // 0 asks for the next one; answers 0 when the date is refused
int NewSanadMarkaz(const QString& table, int number, const QString& store);
int NewSanadUnLock(const QString& table, int number);  // to append to: no header is made
int NewSanadNew(const QString& table, int number);     // in the second database

// The same for callers that hold a transaction: nothing is shown, the refusal comes back.
struct VoucherNumber {
    int number = 0;
    QString refusal{};
};
struct VoucherSeries {
    QString headers;  // table of the headers
    QString store{};  // "" with ofStore off: the ledger
    bool ofStore = false;
    bool secondDatabase = false;
    bool forOpening = false;  // its lines stand before all others, whenever they are typed

    TZyQuery query() const;
    QString condition() const;  // of its headers and lines in the active year
};
VoucherNumber takeVoucher(const VoucherSeries& series, int number);
int lastVoucherNumber(const VoucherSeries& series);  // by the voucher lines

bool isInFiscalYear(const QString& date);
QString firstDayOfYear();

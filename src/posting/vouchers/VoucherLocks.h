// Who may change a voucher: the user who holds it (network mode only; the lock is a column of its header), and users
// whose class covers its kind (1 note, 2 checked, 3 final).
#pragma once

#include <QString>

bool LockSanad(const QString& table, int number, bool lock);  // take or release; false while another user holds it
void releaseOwnLock(const QString& table, int number);        // shows nothing: for use inside a transaction
bool StateLock(const QString& table, const QString& field, const QString& value);  // true: another user holds it
bool StateKind(const QString& table, const QString& field, const QString& value);  // true: it may be changed

enum class VoucherUse { Posting, Picking };  // picking offers final vouchers to every user above level 0
bool mayChange(int kind, VoucherUse use = VoucherUse::Posting);

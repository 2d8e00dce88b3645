// Who may change a voucher: the user who holds it (network mode only; the lock is a column of its header), and users
// whose class covers its kind (1 note, 2 checked, 3 final).
#pragma once

#include <QString>

// A store's vouchers count apart from the ledger's; without `store` the ledger's is meant.
// LockSanad takes or releases; false while another user holds it.
bool LockSanad(const QString& table, int number, bool lock, const QString& store = {});
void releaseOwnLock(const QString& table, int number);  // shows nothing: for use inside a transaction
// True: another user holds it.
bool StateLock(const QString& table, const QString& field, const QString& value, const QString& store = {});
bool StateKind(const QString& table, const QString& field, const QString& value);  // true: it may be changed

enum class VoucherUse { Posting, Picking };  // picking offers final vouchers to every user above level 0
bool mayChange(int kind, VoucherUse use = VoucherUse::Posting);

// SQL for the headers of those that this user may not change: by their kind, and also while another one holds them.
QString ofClosedKinds();
QString ofClosedHeaders();

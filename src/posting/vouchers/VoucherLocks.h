// Who may change a voucher: the user who holds it (network mode only; the lock is a column of its header), and users
// whose class covers its kind (1 note, 2 checked, 3 final).
#pragma once

#include "posting/vouchers/VoucherSeries.h"
#include "session/Texts.h"

inline constexpr int finalKind = 3;
// Tells a supervisor that he has changed a final voucher: "Voucher No. 1 (it was final)".
inline constexpr Phrase itWasFinal{u" (قطعی بود)", u" (it was final)", u" (كان نهائيا)"};
QString nameOfChanged(int number, bool wasFinal);

// Takes or releases a voucher; false while another user holds it.
bool LockSanad(const VoucherSeries& series, int number, bool lock);
void releaseOwnLock(const VoucherSeries& series, int number);  // without a message, for use in transactions
bool StateLock(const VoucherSeries& series, int number);       // true: another user holds the voucher
bool StateKind(const VoucherSeries& series, int number);       // true: the voucher may be changed

enum class VoucherUse { Posting, Picking };  // supervisors of any level may pick final vouchers in the dialog
bool mayChange(int kind, VoucherUse use = VoucherUse::Posting);

// SQL conditions for vouchers that this user may not change: by their kind, and also because another user holds them.
QString ofClosedKinds();
QString ofClosedHeaders();

// Who may change a voucher. In network mode a voucher that one user holds is closed to all others. Besides, its state
// may be closed to a user (SanadKind: 0 temporary, 1 note, 2 checked, 3 final).
#pragma once

#include "posting/vouchers/VoucherSeries.h"
#include "session/Texts.h"

inline constexpr int finalKind = 3;
// Ending of a message about a changed or deleted voucher, if that was final: "Voucher No. 1 (it was final)".
inline constexpr Phrase itWasFinal{u" (قطعی بود)", u" (it was final)", u" (كان نهائيا)"};
QString nameOfChanged(int number, bool wasFinal);

// Takes (`lock`) or releases a voucher; false: another user holds it.
bool LockSanad(const VoucherSeries& series, int number, bool lock);
void releaseOwnLock(const VoucherSeries& series, int number);  // without any message, so transactions can use it
bool StateLock(const VoucherSeries& series, int number);       // true: another user holds the voucher
// False: the voucher is final, and closed to this user. Vouchers in other states may be closed to him, too: see
// closedToPosting().
bool StateKind(const VoucherSeries& series, int number);
// Why the voucher's state (SanadKind) closes it to this user's postings; "": it doesn't.
QString closedToPosting(const VoucherSeries& series, int number);
QString closedToUser(int number);  // message that the voucher is closed; checks nothing

// Picking: the user chooses a voucher in the dialog, where the rule for final ones is looser.
enum class VoucherUse { Posting, Picking };
bool mayChange(int kind, VoucherUse use = VoucherUse::Posting);

// SQL conditions for vouchers that this user may not change: ofClosedKinds() because of their kind alone,
// ofClosedHeaders() also because another user holds them.
QString ofClosedKinds();
QString ofClosedHeaders();

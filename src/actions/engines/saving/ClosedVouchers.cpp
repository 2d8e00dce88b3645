/*
 * Answers whether the lines of vouchers may be changed, as a chain: a condition on lines leads to
 * voucher numbers, each number to a reason, and a reason to a refusal. An empty reason means
 * permission.
 */
#include "actions/engines/saving/ClosedVouchers.h"

#include "actions/engines/messages/Refusals.h"
#include "catalog/OwnQueries.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

QString whyHeld(int voucher) {
    static constexpr Phrase voucherIsHeld{u"کاربر دیگری در حال بررسی سند شماره %1 می باشد.",
                                          u"Another user is working on voucher %1.",
                                          u"مستخدم آخر يعمل على القيد رقم %1."};
    return StateLock(activeVouchers(), voucher) ? voucherIsHeld.text().arg(voucher) : QString();
}

QString whyClosed(int voucher) {
    // The lock is only asked about when the voucher isn't closed to posting, so a final voucher is
    // reported as final even if somebody is working on it.
    return closedToPosting(activeVouchers(), voucher).isEmpty()
               ? whyHeld(voucher)
               : messageText(messages::voucherIsFinal) + QString::number(voucher);
}

bool mayChangeVoucher(const Call& call, int voucher) {
    const QString reason = whyClosed(voucher);
    if (!reason.isEmpty()) refuse(call, {reason});
    return reason.isEmpty();
}

bool mayChangeLines(const Call& call, const QString& condition) {
    const QStringList vouchers = companyQuery().ExecSQL(
        sql("Select Distinct SanadNum From Documents Where SanadYear=%n And (%c)", session().ActiveYear, condition),
        "SanadNum");
    // Stops at the first voucher that is refused, so the user gets one refusal. Without matching
    // lines the result is true.
    return std::ranges::all_of(vouchers, [&](const QString& number) { return mayChangeVoucher(call, number.toInt()); });
}

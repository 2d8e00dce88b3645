/*
 * Deletes the voucher lines that match a condition in one transaction, answering a closed
 * voucher's number instead of refusing it, and separately words the refusal for such a number.
 */
#include "actions/library/books/OpenVouchers.h"

#include "actions/engines/messages/Refusals.h"
#include "catalog/DmHesab.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/History.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

QString deleteOpenLines(const QString& lines) {
    MirrorBatch copies;
    sqlserver::Transaction transaction(DmHesab().connection());
    // This runs before the first write. The history copy then has to precede the deletion, because
    // both find their rows by the same condition.
    const QString closed = closedVoucher(sql("SanadNum In (Select SanadNum From Documents Where %c)", lines));
    if (!closed.isEmpty()) return closed;
    copyToHistory("Documents", lines, RowTarget::Company);
    DeleteDocument("Documents", lines);
    transaction.commit();
    copies.send();
    return {};
}

void refuseForVoucher(const Call& call, const QString& voucher) {
    constexpr Phrase isClosed{u"سند شماره %1 قطعی یا در دست کاربر دیگری است. چیزی تغییر نکرد.",
                              u"Voucher %1 is final or held by another user. Nothing was changed.",
                              u"القيد رقم %1 نهائي أو لدى مستخدم آخر. لم يتغير شيء."};
    refuse(call, {isClosed.text().arg(voucher)});
}

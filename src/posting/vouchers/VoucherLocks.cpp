/*
 * Decides whether the current user may change a voucher, from two columns of its header: UserLock
 * names the user who holds it, SanadKind tells its state. Holding matters in network mode alone
 * and is won or lost in setHolder(). The rule for states is in mayChange(), which
 * closedToPosting() and the SQL conditions at the end ask too, so a change there reaches them as
 * well.
 */
#include "posting/vouchers/VoucherLocks.h"

#include "catalog/OwnQueries.h"
#include "posting/vouchers/VoucherHeader.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase isLocked{u" سند %1 توسط کاربر دیگر در حال بررسی است ", u"Another user is working on voucher %1",
                          u"يعمل مستخدم آخر على القيد %1"};

// Makes a user the holder of a voucher, or nobody with 0. False: somebody else holds it, or the voucher has no header.
// A single statement tests and writes, so that only one of two simultaneous users gets the voucher.
bool setHolder(const VoucherSeries& series, int number, int holder) {
    // The voucher's own holder passes the test too, so taking it twice succeeds. A release by
    // somebody else changes no row and leaves the lock alone.
    return companyQuery().RunSQL(sql(u"Update %i Set UserLock=%n Where %c And IsNull(UserLock,0) In (0,%n)",
                                     series.headers, holder, series.ofHeader(number), session().CurrentUserId)) > 0;
}

QString headerValue(const VoucherSeries& series, int number, const QString& column) {
    return companyQuery().ExecSQLScaler(
        sql(u"Select %i From %i Where %c", column, series.headers, series.ofHeader(number)), column);
}

}  // namespace

QString nameOfChanged(int number, bool wasFinal) {
    const QString name = messageText(messages::voucherNumber) + u' ' + QString::number(number);
    return wasFinal ? name + itWasFinal.text() : name;
}

void releaseOwnLock(const VoucherSeries& series, int number) {
    if (series.inNetwork) setHolder(series, number, 0);
}

bool LockSanad(const VoucherSeries& series, int number, bool lock) {
    if (!series.inNetwork || setHolder(series, number, lock ? session().CurrentUserId : 0)) return true;
    // setHolder() also fails if the header is missing. That is no conflict, so it counts as
    // success, and StateLock() tells the two cases apart.
    if (!StateLock(series, number)) return true;
    // Taking stays silent, since takeVoucher() and NewSanadUnLock() go on to another number after
    // a failure.
    if (!lock) ShowInfoBox(isLocked.text().arg(number));
    return false;
}

bool StateLock(const VoucherSeries& series, int number) {
    if (!series.inNetwork) return false;
    const int user = int(CleanTextToInt64(headerValue(series, number, QStringLiteral("UserLock"))));
    return user != 0 && user != session().CurrentUserId;
}

bool StateKind(const VoucherSeries& series, int number) {
    if (session().CurrentUserSupervisor == 1 && isOn(PostingOption::SupervisorRights)) return true;
    return CleanTextToInt64(headerValue(series, number, QStringLiteral("SanadKind"))) < finalKind;
}

QString closedToPosting(const VoucherSeries& series, int number) {
    // A voucher without a header has kind 0 here, which mayChange() treats like a note.
    if (mayChange(readHeader(series, number, true).kind)) return {};
    return StateKind(series, number) ? closedToUser(number) : messageText(messages::voucherClosed);
}

QString closedToUser(int number) {
    constexpr Phrase text{u"سند %1 بسته شده و قابل تغییر نیست", u"Voucher %1 is closed and can't be changed",
                          u"القيد %1 مغلق ولا يمكن تغييره"};
    return text.text().arg(number);
}

// A final voucher has to pass two tests: the supervisor's right, then the user's level. So a
// supervisor with level 2 or 3 still can't change it. For Picking, a supervisor value other than 0
// is enough in the first test; Posting wants the value 1 and the option SupervisorRights.
bool mayChange(int kind, VoucherUse use) {
    if (kind == 0) kind = 1;
    if (kind == finalKind) {
        const bool supervisor = session().CurrentUserSupervisor == 1 && isOn(PostingOption::SupervisorRights);
        const bool open = use == VoucherUse::Picking ? session().CurrentUserSupervisor != 0 : supervisor;
        if (!open) return false;
    }
    switch (session().CurrentUserVoucherLevel) {
        case 0:
        case 1:
            return true;
        case 2:
            return kind == 1 || kind == 2;
        case 3:
            return kind == 1;
        default:
            return false;
    }
}

QString ofClosedKinds() {
    QStringList kinds{"-1"};
    // Asks mayChange() about each kind, so that queries and single checks agree. Level 3 gives
    // "-1,2,3"; the -1 keeps the list from being empty for a user to whom no kind is closed.
    for (int kind = 0; kind <= finalKind; ++kind)
        if (!mayChange(kind)) kinds << QString::number(kind);
    return sql(u"IsNull(SanadKind,0) In (%c)", kinds.join(u','));
}

QString ofClosedHeaders() {
    QString closed = ofClosedKinds();
    if (isOn(PostingOption::Network)) closed += sql(u" Or IsNull(UserLock,0) Not In (0,%n)", session().CurrentUserId);
    // The brackets keep the Or together when a caller joins the condition to others with And.
    return u'(' + closed + u')';
}

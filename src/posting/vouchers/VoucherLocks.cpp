#include "posting/vouchers/VoucherLocks.h"

#include "catalog/OwnQueries.h"
#include "posting/PostingOptions.h"
#include "posting/vouchers/VoucherHeader.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

const int finalKind = 3;

constexpr Phrase inUse{u" سند %1 توسط کاربر دیگر در حال بررسی است ", u"Another user is working on voucher %1",
                       u"يعمل مستخدم آخر على القيد %1"};

QString ofThisYear(const QString& field, const QString& value, const QString& store = {}) {
    return sql(u"SanadYear=%n And %i=%n And %c", session().ActiveYear, field, value,
               store.isEmpty() ? ofLedgerHeaders() : sql(u"AnbarColCode=%s", store));
}

// One statement, so that of two users who ask at once only one gets it.
bool setHolder(const QString& table, int number, int holder, const QString& store = {}) {
    return companyQuery().RunSQL(sql(u"Update %i Set UserLock=%n Where %c And IsNull(UserLock,0) In (0,%n)", table,
                                     holder, ofThisYear(QStringLiteral("SanadNum"), QString::number(number), store),
                                     session().CurrentUserId)) > 0;
}

}  // namespace

void releaseOwnLock(const QString& table, int number) {
    if (isOn(PostingOption::Network)) setHolder(table, number, 0);
}

bool LockSanad(const QString& table, int number, bool lock, const QString& store) {
    if (!isOn(PostingOption::Network) || setHolder(table, number, lock ? session().CurrentUserId : 0, store))
        return true;
    if (!StateLock(table, QStringLiteral("SanadNum"), QString::number(number), store)) return true;
    if (!lock) ShowInfoBox(inUse.text().arg(number));
    return false;
}

bool StateLock(const QString& table, const QString& field, const QString& value, const QString& store) {
    if (!isOn(PostingOption::Network)) return false;
    const QString holder = companyQuery().ExecSQLScaler(
        sql(u"Select UserLock From %i Where %c", table, ofThisYear(field, value, store)), QStringLiteral("UserLock"));
    const int user = int(CleanTextToInt64(holder));
    return user != 0 && user != session().CurrentUserId;
}

bool StateKind(const QString& table, const QString& field, const QString& value) {
    if (session().CurrentUserSupervisor == 1 && isOn(PostingOption::SupervisorRights)) return true;
    const QString kind = companyQuery().ExecSQLScaler(
        sql(u"Select SanadKind From %i Where %c", table, ofThisYear(field, value)), QStringLiteral("SanadKind"));
    return CleanTextToInt64(kind) < finalKind;
}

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
    for (int kind = 0; kind <= finalKind; ++kind)
        if (!mayChange(kind)) kinds << QString::number(kind);
    return sql(u"IsNull(SanadKind,0) In (%c)", kinds.join(u','));
}

QString ofClosedHeaders() {
    QString closed = ofClosedKinds();
    if (isOn(PostingOption::Network)) closed += sql(u" Or IsNull(UserLock,0) Not In (0,%n)", session().CurrentUserId);
    return u'(' + closed + u')';
}

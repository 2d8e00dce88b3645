#include "posting/vouchers/VoucherLocks.h"

#include "catalog/DmHesab.h"
#include "posting/PostingOptions.h"
#include "posting/vouchers/VoucherHeader.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

const int finalKind = 3;

QString ofThisYear(const QString& field, const QString& value) {
    return sql(u"SanadYear=%n And %i=%n", session().ActiveYear, field, value);
}

// A store's voucher may have the same number as the ledger's: who holds one header holds the number.
QString heldByAnother(const QString& table, const QString& vouchers) {
    return sql(u"Select Top 1 UserLock From %i Where %c And IsNull(UserLock,0) Not In (0,%n)", table, vouchers,
               session().CurrentUserId);
}

// One statement, so that of two users who ask at once only one gets it.
bool setHolder(const QString& table, int number, int holder) {
    const QString vouchers = ofThisYear(QStringLiteral("SanadNum"), QString::number(number));
    const QString allowed = holder == 0 ? sql(u"UserLock=%n", session().CurrentUserId)
                                        : sql(u"Not Exists (%c)", heldByAnother(table, vouchers));
    return DmHesab().QryProcedure.RunSQL(
               sql(u"Update %i Set UserLock=%n Where %c And %c", table, holder, vouchers, allowed)) > 0;
}

}  // namespace

void releaseOwnLock(const QString& table, int number) {
    if (isOn(PostingOption::Network)) setHolder(table, number, 0);
}

bool LockSanad(const QString& table, int number, bool lock) {
    if (!isOn(PostingOption::Network) || setHolder(table, number, lock ? session().CurrentUserId : 0)) return true;
    if (!StateLock(table, QStringLiteral("SanadNum"), QString::number(number))) return true;
    if (!lock)
        ShowInfoBox(QStringLiteral(" سند ") + QString::number(number) +
                    QStringLiteral(" توسط کاربر دیگر در حال بررسی است "));
    return false;
}

bool StateLock(const QString& table, const QString& field, const QString& value) {
    return isOn(PostingOption::Network) &&
           DmHesab().QryProcedure.ExecSQL(heldByAnother(table, ofThisYear(field, value))) > 0;
}

bool StateKind(const QString& table, const QString& field, const QString& value) {
    if (session().CurrentUserSupervisor == 1 && isOn(PostingOption::SupervisorRights)) return true;
    const QString kind = DmHesab().QryProcedure.ExecSQLScaler(
        sql(u"Select SanadKind From %i Where %c Order By Case When %c Then 0 Else 1 End,SanadId", table,
            ofThisYear(field, value), ofLedgerHeaders()),
        QStringLiteral("SanadKind"));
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

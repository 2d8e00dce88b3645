/*
 * Builds the SQL conditions that keep one series of voucher numbers apart from the others, all
 * starting from the fiscal year. The store's code narrows both lines and headers, while the ledger
 * narrows only its headers.
 */
#include "posting/vouchers/VoucherSeries.h"

#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

TZyQuery VoucherSeries::query() const {
    return booksQuery(secondDatabase);
}

QString VoucherSeries::ofYear() const {
    return sql(u"SanadYear=%n", year);
}

QString VoucherSeries::ofLines() const {
    return ofStore ? sql(u"%c And %c", ofYear(), ledgerOrStore()) : ofYear();
}

QString VoucherSeries::ofHeader(int number) const {
    return sql(u"%c And SanadNum=%n And %c", ofYear(), number, ofStore ? ledgerOrStore() : ofLedgerHeaders());
}

// Unlike ofLedgerHeaders(), this ignores the option NumbersByClass: for the ledger it accepts only
// an empty or Null AnbarColCode.
QString VoucherSeries::ledgerOrStore() const {
    if (ofStore) return sql(u"AnbarColCode=%s", store);
    return QStringLiteral("(AnbarColCode='' Or AnbarColCode Is Null)");
}

VoucherSeries activeVouchers() {
    return {.year = session().ActiveYear};
}

QString ofLedgerHeaders() {
    // With this option AnbarColCode holds a class of users instead of a store, so all headers are the ledger's.
    return isOn(PostingOption::NumbersByClass) ? QStringLiteral("1=1")
                                               : QStringLiteral("(AnbarColCode='' Or AnbarColCode Is Null)");
}

#include "posting/vouchers/VoucherHeader.h"

#include "catalog/DmHesab.h"
#include "posting/PostingOptions.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

VoucherHeader readHeader(const QString& table, int number, bool ledgerOnly) {
    if (number == 0) return {};
    // Where classes number their own vouchers, the class stands in the store's column.
    const bool anyStore = !ledgerOnly || isOn(PostingOption::NumbersByClass);
    TZyQuery& query = DmHesab().QryReport;
    VoucherHeader header;
    header.count =
        query.ExecSQL(sql(u"Select SanadId,SanadDate,SanadKind From %i Where SanadYear=%n And SanadNum=%n", table,
                          session().ActiveYear, number) +
                      (anyStore ? QString() : QStringLiteral(" And (AnbarColCode='' Or AnbarColCode Is Null)")) +
                      QStringLiteral(" Order By SanadId"));
    if (header.count == 0) return header;
    header.date = query.text(u"SanadDate");
    header.kind = query.integer(u"SanadKind");
    query.last();
    header.id = query.integer(u"SanadId");
    return header;
}

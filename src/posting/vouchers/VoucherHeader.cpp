/*
 * Condenses the header rows that share a voucher number into one VoucherHeader. The ledger's rows
 * come first, a store's row is the fallback.
 */
#include "posting/vouchers/VoucherHeader.h"

#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

VoucherHeader readHeader(const VoucherSeries& series, int number, bool ledgerOnly) {
    if (number == 0) return {};
    TZyQuery query = companyQuery();
    const QString headers =
        sql(u"SanadId,SanadDate,SanadKind From %i Where %c And SanadNum=%n", series.headers, series.ofYear(), number);
    VoucherHeader header;
    header.count = query.ExecSQL(sql(u"Select %c And %c Order By SanadId", headers, ofLedgerHeaders()));
    // Top 1 keeps `count` at 1 here, even if several stores use the number.
    if (header.count == 0 && !ledgerOnly)
        header.count = query.ExecSQL(sql(u"Select Top 1 %c Order By SanadId", headers));
    if (header.count == 0) return header;
    header.id = query.integer(u"SanadId");
    header.date = query.text(u"SanadDate");
    header.kind = query.integer(u"SanadKind");
    // Rows are sorted by SanadId: the first gave id, date and kind, the last gives `lastId`.
    query.last();
    header.lastId = query.integer(u"SanadId");
    return header;
}

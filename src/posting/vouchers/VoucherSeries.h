// A series of vouchers that are numbered together: the ledger's or a store's, of a fiscal year. Whoever reads, locks or
// numbers vouchers gets the series.
#pragma once

#include "posting/PostingOptions.h"

#include <QString>

class TZyQuery;

struct VoucherSeries {
    QString year;
    QString headers = QStringLiteral("Sanads");
    QString lines = QStringLiteral("Documents");
    QString store{};       // "" with ofStore off: the ledger
    bool ofStore = false;  // the store numbers its own vouchers
    bool secondDatabase = false;
    bool forOpening = false;  // opening entries stand before all other lines, whenever they are typed

    // Others work in these books too: vouchers are locked, and postings queue up.
    bool inNetwork = isOn(PostingOption::Network);

    TZyQuery query() const;
    QString ofYear() const;              // SQL, as all below
    QString ofLines() const;             // lines of the series, whose highest number the next voucher follows
    QString ofHeader(int number) const;  // SanadNum, of the ledger or the store
    QString ledgerOrStore() const;
};

VoucherSeries activeVouchers();  // the ledger's, of the year that the user works in

// SQL that leaves out the headers of stores, whose numbers count apart from the ledger's.
QString ofLedgerHeaders();

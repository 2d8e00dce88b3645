// A series of vouchers that are numbered together: the ledger's or a store's vouchers of a fiscal year. Functions that
// read, lock or number vouchers take the series.
#pragma once

#include "posting/PostingOptions.h"

#include <QString>

class TZyQuery;

struct VoucherSeries {
    QString year;
    QString headers = QStringLiteral("Sanads");
    QString lines = QStringLiteral("Documents");
    QString store{};       // "" while ofStore is off: the series is the ledger's
    bool ofStore = false;  // the store numbers its own vouchers
    bool secondDatabase = false;
    bool forOpening = false;  // the voucher is for opening entries, which may be dated before others

    // Several users work in these books, so vouchers are locked and postings queue up.
    bool inNetwork = isOn(PostingOption::Network);

    TZyQuery query() const;
    QString ofYear() const;              // SQL condition for the fiscal year
    QString ofLines() const;             // SQL for lines whose highest number the next voucher follows
    QString ofHeader(int number) const;  // SQL condition for the header of this voucher
    QString ledgerOrStore() const;
};

VoucherSeries activeVouchers();  // the ledger's vouchers of the year that the user works in

// SQL that leaves out the headers of stores, whose numbers count apart from the ledger's.
QString ofLedgerHeaders();

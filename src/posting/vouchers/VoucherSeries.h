// Vouchers that are numbered together: those of the ledger or of a store, in one fiscal year.
#pragma once

#include "posting/PostingOptions.h"

#include <QString>

class TZyQuery;

struct VoucherSeries {
    QString year;
    QString headers = QStringLiteral("Sanads");
    QString lines = QStringLiteral("Documents");
    QString store{};       // code of the store, if `ofStore` is set
    bool ofStore = false;  // true: vouchers of a store that numbers its own; false: the ledger's
    bool secondDatabase = false;
    bool forOpening = false;  // for opening entries: even the option DateCheck lets them be dated before other vouchers

    // True: vouchers are locked, and postings queue up.
    bool inNetwork = isOn(PostingOption::Network);

    TZyQuery query() const;
    QString ofYear() const;              // SQL condition for the fiscal year
    QString ofLines() const;             // SQL condition: lines of the store; for the ledger, all lines of the year
    QString ofHeader(int number) const;  // SQL condition for the header of this voucher
    QString ledgerOrStore() const;
};

VoucherSeries activeVouchers();  // the ledger's vouchers of the year that the user works in

// SQL that leaves out the headers of stores, whose numbers count apart from the ledger's.
QString ofLedgerHeaders();

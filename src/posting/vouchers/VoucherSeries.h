// Vouchers whose numbers count together: those of one fiscal year, of the ledger or of a store. What reads, locks or
// numbers a voucher is told here which ones are meant.
#pragma once

#include "posting/PostingOptions.h"

#include <QString>

class TZyQuery;

struct VoucherSeries {
    QString year;
    QString headers = QStringLiteral("Sanads");
    QString lines = QStringLiteral("Documents");
    QString store{};       // "" with ofStore off: the ledger
    bool ofStore = false;  // one that numbers its own
    bool secondDatabase = false;
    bool forOpening = false;  // lines that stand before all others, whenever they are typed

    // Others work in these books too: vouchers are locked, and postings queue up.
    bool inNetwork = isOn(PostingOption::Network);

    TZyQuery query() const;
    QString ofYear() const;              // SQL, as all below
    QString ofLines() const;             // those that the next number follows
    QString ofHeader(int number) const;  // SanadNum, of the ledger or the store
    QString ledgerOrStore() const;
};

VoucherSeries activeVouchers();  // the ledger's, of the year that the user works in

// SQL that leaves out the headers of stores, whose numbers count apart from the ledger's.
QString ofLedgerHeaders();

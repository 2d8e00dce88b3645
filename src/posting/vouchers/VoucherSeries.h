// Vouchers whose numbers count together: those of one fiscal year, of the ledger or of a store. What reads, locks or
// numbers a voucher is told here which ones are meant.
#pragma once

#include "posting/PostingOptions.h"

#include <QString>

class TZyQuery;

struct VoucherSeries {
    QString year;
    QString headers = QStringLiteral("Sanads"), lines = QStringLiteral("Documents");  // tables
    QString store{};                                                                  // "" with ofStore off: the ledger
    bool ofStore = false;
    bool secondDatabase = false;
    bool forOpening = false;                        // its lines stand before all others, whenever they are typed
    bool inNetwork = isOn(PostingOption::Network);  // others work in these books too: vouchers are locked

    TZyQuery& query() const;
    QString ofYear() const;   // SQL, as the next two
    QString ofLines() const;  // that decide the next number
    QString ofHeader(int number) const;
    QString ledgerOrStore() const;
};

VoucherSeries activeVouchers();  // the ledger's, of the year that the user works in

// SQL that leaves out the headers of stores, whose numbers count apart from the ledger's.
QString ofLedgerHeaders();

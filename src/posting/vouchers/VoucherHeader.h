// What a posting reads of a voucher's header.
#pragma once

#include <QString>

#include <optional>

struct VoucherHeader {
    int id = 0;
    int lastId = 0;  // where a number has several
    int count = 0;
    QString date;
    int kind = 0;
};

// SQL that leaves out the headers of stores, whose numbers count apart from the ledger's.
QString ofLedgerHeaders();

// Of the active year. Without `ledgerOnly`, a store's header stands in where the ledger has none of that number.
VoucherHeader readHeader(const QString& table, int number, bool ledgerOnly);

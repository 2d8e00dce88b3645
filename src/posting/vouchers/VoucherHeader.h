// What a posting reads of a voucher's header.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

struct VoucherHeader {
    int id = 0;
    int lastId = 0;  // where a number has several
    int count = 0;
    QString date;
    int kind = 0;
};

// Without `ledgerOnly`, a store's header stands in where the ledger has none of that number.
VoucherHeader readHeader(const VoucherSeries& series, int number, bool ledgerOnly);

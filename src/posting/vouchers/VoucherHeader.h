// Header of a voucher, as far as a posting reads it.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

struct VoucherHeader {
    int id = 0;
    int lastId = 0;  // id of the last header, if books hold the number several times
    int count = 0;
    QString date;
    int kind = 0;
};

// Without `ledgerOnly`, a store's header is read if the ledger has no voucher of that number.
VoucherHeader readHeader(const VoucherSeries& series, int number, bool ledgerOnly);

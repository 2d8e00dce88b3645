// Header of a voucher, as far as a posting reads it.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

struct VoucherHeader {
    int id = 0;
    int lastId = 0;  // id of the newest header with this number; the same as `id`, unless the books hold several
    int count = 0;
    QString date;
    int kind = 0;
};

// Reads the ledger's header with this number. If there is none, a store's header is read instead, unless `ledgerOnly`
// is set.
VoucherHeader readHeader(const VoucherSeries& series, int number, bool ledgerOnly);

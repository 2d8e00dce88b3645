// What a posting reads of a voucher's header.
#pragma once

#include <QString>

#include <optional>

struct VoucherHeader {
    int id = 0;  // of the last one, where a number has several
    int count = 0;
    QString date;
    int kind = 0;
};

// Of the active year. Stores and classes of users have headers of their own, which `ledgerOnly` leaves out.
VoucherHeader readHeader(const QString& table, int number, bool ledgerOnly);

// The lines of one posting before they are written, and the arithmetic that keeps a voucher balanced.
#pragma once

#include "toolkit/query/DualList.h"
#include "toolkit/values/Amount.h"

#include <vector>

enum class LineState {
    Written,
    Empty,    // not written, since it has no amounts
    Merged,   // not written, since its amounts were added to a later line
    Refused,  // not written: `reason` says what is wrong with the line or its row
};

struct VoucherTotals {
    Amount debit, credit;
    bool balanced() const { return debit == credit; }
};

struct PostedLine {
    TDualList record;
    LineState state = LineState::Written;
    QString reason;
    int gridRow = 0;       // row of the document's grid; 0: the line is for the whole document
    int column = 0;        // number that all lines of a row share (ColumnNum); 0: the line is for the whole document
    double order = 0;      // place in the voucher; 0: not decided yet
    int rasidNum = 0;      // document id; 0: the line gets one when it is written
    QString key;           // the line's DocCode; "" until it is written
    Amount debit, credit;  // amounts before the voucher's rounding; column totals, Sum(), may be rounded already
    VoucherTotals roundedOff;  // decimals that rounding took from the line's column totals, Sum()

    bool isWritten() const { return state == LineState::Written; }
    bool hasAmounts() const;  // true: the record has a debit or credit in some currency
    void storeAmounts();      // writes debit and credit into the record: rounded, or cut if vouchers have no decimals
};
using PostedLines = std::vector<PostedLine>;

// Totals of all lines, also of those that aren't written, before the amounts are rounded for the voucher.
VoucherTotals ruleTotals(const PostedLines& lines);
VoucherTotals writtenTotals(const PostedLines& lines);  // totals of the rounded amounts that are written

// Gives column totals, Sum(), their decimals back if nothing else keeps the voucher from balancing. This happens where
// the other side is booked row by row.
void restoreExactSums(PostedLines& lines);

// Balances a voucher again after its lines were rounded one by one. While debit and credit differ, the line with the
// largest rounding error is changed by one unit of the last decimal.
void spreadRounding(PostedLines& lines, int decimals);

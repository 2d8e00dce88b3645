// The lines of one posting before they are written, and the arithmetic that keeps a voucher balanced.
#pragma once

#include "toolkit/query/DualList.h"
#include "toolkit/values/Amount.h"

#include <vector>

enum class LineState {
    Written,
    Empty,    // no amounts: nothing lost
    Merged,   // the line's amounts went into its neighbour
    Refused,  // its row is incomplete or the line fails a check: the reason tells
};

struct VoucherTotals {
    Amount debit, credit;
    bool balanced() const { return debit == credit; }
};

struct PostedLine {
    TDualList record;
    LineState state = LineState::Written;
    QString reason;
    int gridRow = 0;           // 0: the whole document
    int column = 0;            // lines of one row share a column number; 0: none
    double order = 0;          // place in the voucher; 0: behind the line before
    int rasidNum = 0;          // document id; 0: that of the posting
    QString key;               // of the stored line
    Amount debit, credit;      // as the rules gave them, before voucher decimals
    VoucherTotals roundedOff;  // from a Sum(), by the general decimals

    bool isWritten() const { return state == LineState::Written; }
    bool hasAmounts() const;  // in the record, of any currency
    void storeAmounts();      // debit and credit into the record, with the decimals of vouchers
};
using PostedLines = std::vector<PostedLine>;

VoucherTotals ruleTotals(const PostedLines& lines);     // of everything the rules ask for
VoucherTotals writtenTotals(const PostedLines& lines);  // of what will be written

// Rules that balance only by the exact totals get those: a Sum() is rounded, the rows that it stands against aren't.
void restoreExactSums(PostedLines& lines);

// Each line is rounded on its own, so a balanced document can end a few units apart. The lines that lost most by
// rounding take the difference, one unit each.
void spreadRounding(PostedLines& lines, int decimals);

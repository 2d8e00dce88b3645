// The lines of one posting before they are written, and the arithmetic that keeps a voucher balanced.
#pragma once

#include "toolkit/query/DualList.h"
#include "toolkit/values/Amount.h"

#include <vector>

enum class LineState {
    Written,
    Empty,    // a line without amounts isn't written
    Merged,   // the line's amounts went into its neighbour
    Refused,  // the row is incomplete, or the line fails a check that `reason` names
};

struct VoucherTotals {
    Amount debit, credit;
    bool balanced() const { return debit == credit; }
};

struct PostedLine {
    TDualList record;
    LineState state = LineState::Written;
    QString reason;
    int gridRow = 0;           // row of the document; 0: the line is for the whole document
    int column = 0;            // lines of one row share a column number; 0: none
    double order = 0;          // place in the voucher; 0: behind the line before
    int rasidNum = 0;          // document id; 0: the id of the posting
    QString key;               // DocCode of the stored line
    Amount debit, credit;      // amounts by the posting rules, not rounded for the voucher yet
    VoucherTotals roundedOff;  // what rounding has taken off a column total, Sum()

    bool isWritten() const { return state == LineState::Written; }
    bool hasAmounts() const;  // true: the record has an amount in any currency
    void storeAmounts();      // writes debit and credit into the record, with the decimals of vouchers
};
using PostedLines = std::vector<PostedLine>;

VoucherTotals ruleTotals(const PostedLines& lines);     // totals of all lines, also refused ones
VoucherTotals writtenTotals(const PostedLines& lines);  // totals of the lines that will be written

// Gives lines their exact column totals if the voucher balances only by these: a Sum() is rounded, while the rows on
// the other side aren't.
void restoreExactSums(PostedLines& lines);

// Makes debit and credit equal after each line was rounded on its own. The lines that differ most from their exact
// amounts take the difference, one unit each.
void spreadRounding(PostedLines& lines, int decimals);

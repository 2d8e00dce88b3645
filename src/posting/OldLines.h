// The voucher lines that an earlier posting of the same document left. They are only looked at here; the posting
// retires them in the transaction that writes the new ones.
#pragma once

#include "posting/PostingRequest.h"

struct OldLines {
    int voucher = 0;  // 0: the document is in no voucher yet
    int rasidNum = 0;
    double order = 0;                 // of the first line; 0: the new lines go to the end
    QString year, edited, condition;  // SQL that finds them
    QString stampTime, stampDate, stampUser;

    bool found() const { return voucher != 0; }
};

// Throws Refusal when the document or its voucher may not be posted again.
OldLines findOldLines(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile);

void retireLines(const OldLines& lines, const PostingRequest& request, const PostingProfile& profile);

[[noreturn]] void refuseLockedVoucher(int number);

// Finds the voucher lines of a document's former posting. The new posting retires them in the transaction that writes
// the new lines.
#pragma once

#include "posting/PostingRequest.h"
#include "posting/vouchers/VoucherRows.h"

struct OldLines {
    int voucher = 0;  // 0: the document is in no voucher yet
    int rasidNum = 0;
    double order = 0;           // place of the first old line in the voucher; 0: new lines go to the end
    QString edited, condition;  // number of edits so far; SQL that finds the old lines
    LineStamp stamp;

    bool found() const { return voucher != 0; }
};

// Search for a document's old voucher lines. It notes the document's kinds at the start, since the form's kinds change
// while rows are posted.
class OldLineSearch {
public:
    OldLineSearch(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile);

    // Throws PostingRefusal if the document or its voucher may not be changed.
    OldLines find() const;
    // Searches once more inside the transaction: while the user was asked and the save waited in the queue, somebody
    // else may have posted the document or closed its voucher.
    OldLines findAgain(const OldLines& before) const;

    // Vouchers that hold the lines which meet the SQL condition. Throws PostingRefusal if one of these vouchers may not
    // lose lines.
    QList<int> changeableVouchers(const QString& condition) const;

private:
    QString ofYear() const;  // SQL condition for lines of the posting's fiscal year
    QString ofId(int rasidNum) const;
    OldLines findById() const;
    OldLines findByField() const;
    OldLines findBySecondField() const;
    void refuseStrays() const;
    void refuseReplaced(int rasidNum) const;
    bool postedUnderAnotherId(const QString& table, const QString& number) const;
    void refuseUnchangeable(int voucher) const;

    const PostingRequest& m_request;
    const PostingProfile& m_profile;
    QString m_rasidNum, m_invoiceNumber, m_account;  // values of the document's header
    QString m_kinds;                                 // SQL condition for the document's kinds
};

void retireLines(const OldLines& lines, const PostingRequest& request, const PostingProfile& profile);

[[noreturn]] void refuseSavedByAnother();
[[noreturn]] void refuseLockedVoucher(int number);

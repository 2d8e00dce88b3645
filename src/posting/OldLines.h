// Finds the voucher lines of a document's former posting. The new posting retires them in the transaction that writes
// the new lines.
#pragma once

#include "posting/PostingRequest.h"
#include "posting/vouchers/VoucherRows.h"

struct OldLines {
    int voucher = 0;  // 0: the document is in no voucher yet
    int rasidNum = 0;
    double order = 0;           // of the first line; 0: the new lines go to the end
    QString edited, condition;  // SQL that finds them
    LineStamp stamp;

    bool found() const { return voucher != 0; }
};

// Remembers which document is meant: walking the rows changes the form's kinds.
class OldLineSearch {
public:
    OldLineSearch(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile);

    // Throws PostingRefusal when the document or its voucher may not be posted again.
    OldLines find() const;
    // Inside the transaction: they were found before the user was asked and the queue was passed, and somebody else may
    // have posted the document or closed its voucher meanwhile.
    OldLines findAgain(const OldLines& before) const;

    // Vouchers that hold the found lines. Throws PostingRefusal if one of these vouchers may not lose lines.
    QList<int> changeableVouchers(const QString& condition) const;

private:
    QString ofYear() const;  // SQL, as the next one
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
    QString m_rasidNum, m_invoiceNumber, m_account;  // of the header
    QString m_kinds;                                 // SQL
};

void retireLines(const OldLines& lines, const PostingRequest& request, const PostingProfile& profile);

[[noreturn]] void refuseSavedByAnother();
[[noreturn]] void refuseLockedVoucher(int number);

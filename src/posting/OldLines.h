// Search of a posting for the lines that the document got when it was last posted: the new lines replace them.
#pragma once

#include "posting/PostingRequest.h"
#include "posting/vouchers/VoucherRows.h"

struct OldLines {
    int voucher = 0;  // number of the first old line's voucher; 0: no old lines were found
    int rasidNum = 0;
    double order = 0;    // place of the first old line in its voucher; 0 if new lines may not take that place
    QString repostings;  // column Edited of the first old line, in which EditToSanad counts repostings
    QString condition;   // SQL condition for the old lines; may include lines that are no longer in use (lineIsInUse)
    LineStamp stamp;

    bool found() const { return voucher != 0; }
};

// SQL condition for voucher lines d that belong to another stored document than the one on show. Users may have
// documents of the same number and kind (option Serial2User): the link in the header tells whose the lines are. "1=0":
// can't be told.
QString linesOfOthers(TFormInfo& form);

// Search for a document's old voucher lines. The constructor notes the document's kinds, since the form's kinds change
// while rows are posted.
class OldLineSearch {
public:
    OldLineSearch(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile);

    // Throws PostingRefusal if the document may not be posted again, for example because its voucher is final.
    OldLines find() const;
    // Searches once more inside the transaction: while the user was asked and the save waited in the queue, somebody
    // else may have posted the document or closed its voucher.
    OldLines findAgain(const OldLines& before) const;

    // Numbers of the vouchers with lines that meet the SQL condition. Throws PostingRefusal if one of these vouchers
    // may not be changed.
    QList<int> changeableVouchers(const QString& condition) const;

private:
    QString ofYear() const;  // SQL: lines of the fiscal year, without those of stores if the profile is ledgerOnly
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
    QString m_rasidNum;                  // id in the document's header by which its old lines are found; "" or 0: none
    QString m_invoiceNumber, m_account;  // number and account in the document's header; refuseStrays() needs both
    QString m_kinds;                     // SQL condition for the document's kinds (AType, SType, VType)
    QString m_othersLines;  // SQL condition for lines (d) that belong to another stored document; "1=0": can't be told
};

void retireLines(const OldLines& lines, const PostingRequest& request, const PostingProfile& profile);

[[noreturn]] void refuseSavedByAnother();
[[noreturn]] void refuseLockedVoucher(int number);

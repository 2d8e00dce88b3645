// Posts documents to vouchers. Questions and refusals come first; then old lines, header, new lines, numbers and locks
// are one short transaction: the voucher is right, or the document and its old voucher stay as they were.
#pragma once

#include "posting/LineWriter.h"
#include "posting/OldLines.h"
#include "posting/PostingRequest.h"
#include "posting/vouchers/VoucherChoice.h"
#include "posting/vouchers/VoucherHeader.h"

#include <functional>
#include <span>

// Caller's step inside the posting's transaction, after the voucher lines are written: a document stores its new id
// here, so that it always knows its lines. The step may ask and show nothing, and its exceptions undo the posting. The
// form's header gets the numbers only after the commit.
struct PostedDocument {
    int rasidNum = 0;  // document id of the voucher lines
    int sanadNum = 0;  // voucher number
};
using PostingStep = std::function<void(const PostedDocument&)>;

struct PostingResult {
    QString answer;              // "Ok", "Ignore" (no voucher), "Abort" (the picker), "Busy" or "Cancel" (refused)
    PostedDocument posted{};     // document id and voucher; zeros if nothing was written
    int MasterSaveSanadNum = 0;  // as in the request; 0 if the document's own date decides on the voucher
};

// Old lines, voucher and date of a posting, found and asked for before anything is written.
struct PostingPlan {
    OldLines oldLines;
    VoucherChoice choice;
    int followed = 0;
    QString documentDate;
};
// Plans a posting before the document is stored, so that no question comes between storing and posting. Refusals aren't
// shown here, since the posting will find them again.
void planPosting(TFormInfo& form, PostingRequest& request);

PostingResult SaveToSanad(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit = {});
// Posts a changed document again.
PostingResult EditToSanad(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit = {});

QString captionOfAlert(const TFormInfo& form);  // the form's caption; if it is too wide, the first half

class VoucherPosting {
public:
    VoucherPosting(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile);
    PostingPlan plan();  // may ask the user for a voucher
    QString run(const PostingStep& beforeCommit);
    PostingResult result(const QString& answer) const { return {answer, m_posted, m_followed}; }

private:
    // steps before the transaction
    VoucherChoice choose();
    bool hasOnlyLines() const;  // the document consists of voucher lines alone
    QString dateOf(int voucher) const;
    bool staysInVoucher();
    // steps inside the transaction
    void write(PostedLines& lines, const VoucherChoice& choice, const PostingStep& beforeCommit);
    int takeNumber(const VoucherChoice& choice);
    void openVoucher(int number);
    VoucherHeader moveOn();
    QList<int> removeOldLines(PostedLines& lines) const;
    QList<int> replaceEditedRow(std::span<PostedLine> lines) const;
    void placeLines(PostedLines& lines) const;
    double lastPlace(const PostedLines& lines) const;  // highest place among the document's lines
    void writeLines(PostedLines& lines);
    void verify(const PostedLines& lines) const;
    void renumber(int voucher) const;
    void noteFinal(int voucher, int kind);
    void closeVoucher();
    // steps after the transaction, in VoucherWriteBack.cpp
    void writeBack(const PostedLines& lines);
    void writeBackRow(const PostedLine& line) const;
    void announce(bool hasLines) const;

    TZyQuery query() const;
    bool toSecondDatabase() const { return m_vouchers.secondDatabase; }
    RowTarget target() const { return toSecondDatabase() ? RowTarget::SecondDatabase : RowTarget::Company; }
    QString ofVoucher() const;

    TFormInfo& m_form;
    const PostingRequest& m_request;
    const VoucherSeries& m_vouchers;  // vouchers that the request names
    const PostingProfile& m_profile;
    PostingMode m_mode = PostingMode::Rows;
    bool m_editedOnly = false;
    const OldLineSearch m_search;
    OldLines m_oldLines;
    int m_number = 0;                 // voucher number
    int m_firstId = 0, m_lastId = 0;  // document ids of the lines; they differ if each row has its own
    PostedDocument m_posted;
    int m_followed;  // voucher of the document before; 0: this document doesn't follow into it
    QString m_documentDate, m_date, m_time;
    QList<int> m_finalVouchers;  // final vouchers that have got or lost lines
    std::vector<RowNotice> m_notices;
};

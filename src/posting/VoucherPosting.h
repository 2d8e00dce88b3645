// Posts documents to vouchers. Everything that asks or refuses comes first; then old lines, header, new lines, numbers
// and locks are one short transaction: the voucher is right, or the document and its old voucher stay as they were.
#pragma once

#include "posting/LineWriter.h"
#include "posting/OldLines.h"
#include "posting/PostingRequest.h"
#include "posting/vouchers/VoucherChoice.h"
#include "posting/vouchers/VoucherHeader.h"

#include <functional>
#include <span>

// A step of the caller's inside the posting's transaction, when the lines are written: a document stores its id here,
// so that it is never posted without knowing it. It may ask and show nothing; what it throws undoes the posting and
// reaches the caller. The form's header gets the numbers only after the commit.
struct PostedDocument {
    int rasidNum = 0;  // document id of the lines
    int sanadNum = 0;  // voucher
};
using PostingStep = std::function<void(const PostedDocument&)>;

struct PostingResult {
    QString answer;              // "Ok", "Ignore" (no voucher), "Abort" (the picker), "Busy" or "Cancel" (refused)
    PostedDocument posted{};     // zeros: nothing was written
    int MasterSaveSanadNum = 0;  // of the request; 0 when the document doesn't follow the one before
};

// What is found and asked before anything is written.
struct PostingPlan {
    OldLines oldLines;
    VoucherChoice choice;
    int followed = 0;
    QString documentDate;
};
// Plans a posting before the document is stored, so that nobody is asked between the two commits. Refusals aren't shown
// here, since the posting will find them again.
void planPosting(TFormInfo& form, PostingRequest& request);

PostingResult SaveToSanad(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit = {});
// The same for a document that was changed.
PostingResult EditToSanad(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit = {});

QString captionOfAlert(const TFormInfo& form);  // the first half of one that is too wide

class VoucherPosting {
public:
    VoucherPosting(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile);
    PostingPlan plan();  // may ask
    QString run(const PostingStep& beforeCommit);
    PostingResult result(const QString& answer) const { return {answer, m_posted, m_followed}; }

private:
    // before the transaction
    VoucherChoice choose();
    bool hasOnlyLines() const;  // no header and rows of its own
    QString dateOf(int voucher) const;
    bool staysInVoucher();
    // inside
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
    // afterwards, in VoucherWriteBack.cpp
    void writeBack(const PostedLines& lines);
    void writeBackRow(const PostedLine& line) const;
    void announce(bool hasLines) const;

    TZyQuery query() const;
    bool toSecondDatabase() const { return m_vouchers.secondDatabase; }
    RowTarget target() const { return toSecondDatabase() ? RowTarget::SecondDatabase : RowTarget::Company; }
    QString ofVoucher() const;

    TFormInfo& m_form;
    const PostingRequest& m_request;
    const VoucherSeries& m_vouchers;  // of the request
    const PostingProfile& m_profile;
    PostingMode m_mode = PostingMode::Rows;
    bool m_editedOnly = false;
    const OldLineSearch m_search;
    OldLines m_oldLines;
    int m_number = 0;                 // of the voucher
    int m_firstId = 0, m_lastId = 0;  // document ids: one, or one a row in the second database
    PostedDocument m_posted;
    int m_followed;  // voucher of the document before, while this one may follow it
    QString m_documentDate, m_date, m_time;
    QList<int> m_finalVouchers;  // final vouchers that have got or lost lines
    std::vector<RowNotice> m_notices;
};

// Posts documents to vouchers. The user is asked first, since other users wait for the transaction that follows. It
// replaces the old voucher lines by the new ones, or leaves everything as it was.
#pragma once

#include "posting/LineWriter.h"
#include "posting/OldLines.h"
#include "posting/PostingRequest.h"
#include "posting/vouchers/VoucherChoice.h"
#include "posting/vouchers/VoucherHeader.h"

#include <functional>
#include <span>

struct PostedDocument {
    int rasidNum = 0;  // id by which the voucher lines know the document
    int sanadNum = 0;  // voucher number
};
// Step of the caller at the end of the posting's transaction. The document's new id and voucher stand in the argument:
// the form's header gets them later. The step may neither ask nor show anything, since other users wait. If it throws,
// the posting is undone.
using PostingStep = std::function<void(const PostedDocument&)>;

struct PostingResult {
    QString answer;              // for scripts: "Ok", or why the posting stopped ("Ignore", "Abort", "Busy", "Cancel")
    PostedDocument posted{};     // new numbers of the document; zeros unless the posting was committed
    int MasterSaveSanadNum = 0;  // the request's MasterSaveSanadNum; 0: the posted document may not join that voucher
};

// What a posting finds out before it writes anything, partly by asking the user.
struct PostingPlan {
    OldLines oldLines;
    VoucherChoice choice;
    int followed = 0;
    QString documentDate;
};
// Plans the posting before a save writes anything, so that the user isn't asked between storing and posting. Refusals
// aren't shown here: the posting finds them again.
void planPosting(TFormInfo& form, PostingRequest& request);

PostingResult SaveToSanad(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit = {});
// Like SaveToSanad(), posts new documents as well as documents that were posted before. PostingProfile tells the
// differences.
PostingResult EditToSanad(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit = {});

QString captionOfAlert(const TFormInfo& form);  // the form's caption, cut if it is too wide for a short message

class VoucherPosting {
public:
    VoucherPosting(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile);
    PostingPlan plan();  // may ask the user for a voucher
    QString run(const PostingStep& beforeCommit);
    PostingResult result(const QString& answer) const { return {answer, m_posted, m_followed}; }

private:
    // Runs before the transaction, since the user may be asked for a voucher.
    VoucherChoice choose();
    bool hasOnlyLines() const;  // true: the document is stored as voucher lines alone
    QString dateOf(int voucher) const;
    bool staysInVoucher();
    // Writes everything in one transaction, in which the user is asked nothing.
    void write(PostedLines& lines, const VoucherChoice& choice, const PostingStep& beforeCommit);
    int takeNumber(const VoucherChoice& choice);
    void openVoucher(int number);
    VoucherHeader moveOn();
    QList<int> removeOldLines(PostedLines& lines);
    QList<int> replaceEditedRow(std::span<PostedLine> lines);
    void placeLines(PostedLines& lines) const;
    double lastPlace(const PostedLines& lines) const;  // highest place that a line of the document has in the voucher
    void writeLines(PostedLines& lines);
    void verify(const PostedLines& lines) const;
    void renumber(int voucher) const;
    void closeVoucher();
    // Gives the window the new numbers after the transaction; see VoucherWriteBack.cpp.
    void writeBack(const PostedLines& lines);
    void writeBackRow(const PostedLine& line) const;
    void announce(bool hasLines) const;

    TZyQuery query() const;
    bool toSecondDatabase() const { return m_vouchers.secondDatabase; }
    RowTarget target() const { return toSecondDatabase() ? RowTarget::SecondDatabase : RowTarget::Company; }
    QString ofVoucher() const;

    TFormInfo& m_form;
    const PostingRequest& m_request;
    const VoucherSeries& m_vouchers;  // vouchers among which the posting chooses
    const PostingProfile& m_profile;
    PostingMode m_mode = PostingMode::Rows;
    bool m_editedOnly = false;
    QList<int> m_emptiedRows;  // edited rows that have lost their lines and got no new ones
    const OldLineSearch m_search;
    OldLines m_oldLines;
    int m_number = 0;                 // number of the voucher that gets the lines
    bool m_isFinal = false;           // true: that voucher is final
    int m_firstId = 0, m_lastId = 0;  // first and last document id for lines that have none yet; often the same
    PostedDocument m_posted;
    int m_followed;  // the request's MasterSaveSanadNum, or 0 if the document may not join that voucher
    QString m_documentDate, m_date, m_time;
    QList<int> m_finalVouchers;  // final vouchers that the posting has changed, for the message to the user
    QStringList m_notices;
};

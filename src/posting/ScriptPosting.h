// Postings that stored scripts ask for. Here they get what earlier steps and other windows left for them: date and year
// mode, the voucher of the document before, and that from which the document was opened. Windows read those two
// vouchers and the document's new id in postingState() themselves, never to post with them.
#pragma once

#include "posting/VoucherPosting.h"

PostingRequest requestOfScript(const QString& tables, const QString& recognizeField, const QString& recognizeValue,
                               bool avalDore = false);

// SaveToSanad or EditToSanad. Uses up what was left, and leaves the document's new id for "EditDoc". The answer.
using PostingRoutine = PostingResult (*)(TFormInfo&, const PostingRequest&, const PostingStep&);
QString postForScript(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit = {},
                      PostingRoutine post = SaveToSanad);

// For saves that store documents, or write the voucher lines themselves.
QString leftPostingDate();  // stays for the posting that follows
QString takePostingDate();
bool takeNextYearMode();  // true: into the year that is being opened

// Postings that stored scripts ask for. They use what earlier steps and other windows left in postingState(): date and
// year mode, the voucher of the document before, and the voucher from which the document was opened. Windows read both
// vouchers and the document's new id there, but never post with them.
#pragma once

#include "posting/VoucherPosting.h"

PostingRequest requestOfScript(const QString& tables, const QString& recognizeField, const QString& recognizeValue,
                               bool avalDore = false);

// Posts by SaveToSanad or EditToSanad, and returns the posting's answer. Uses up date and year mode in postingState(),
// and leaves the document's new id there for "EditDoc".
using PostingRoutine = PostingResult (*)(TFormInfo&, const PostingRequest&, const PostingStep&);
QString postForScript(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit = {},
                      PostingRoutine post = SaveToSanad);

// Date and year mode that a script has left, for saves that store documents or write voucher lines themselves.
QString leftPostingDate();  // the date stays for the posting that follows
QString takePostingDate();
bool takeNextYearMode();  // true: the save goes into the year that is being opened

// Postings that stored scripts ask for. Date, year and voucher may come from earlier steps of the script or from other
// windows, which leave them in postingState().
#pragma once

#include "posting/VoucherPosting.h"

PostingRequest requestOfScript(const QString& tables, const QString& recognizeField, const QString& recognizeValue,
                               bool avalDore = false);

using PostingRoutine = PostingResult (*)(TFormInfo&, const PostingRequest&, const PostingStep&);
// Posts by SaveToSanad or EditToSanad, and returns the posting's answer. PostingDate and PostingYearMode in
// postingState() serve one posting, so they are cleared. The document's new id is left there, for the window from which
// the document was opened.
QString postForScript(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit = {},
                      PostingRoutine post = SaveToSanad);

// For commands that store documents or voucher lines themselves: what a script has left for the next posting.
QString leftPostingDate();  // returns the date, which stays for the next posting
QString takePostingDate();  // returns the date and clears it
bool takeNextYearMode();    // true: the next posting is for the new fiscal year that is being opened; clears the mode

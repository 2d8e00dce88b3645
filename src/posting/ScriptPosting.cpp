/*
 * Carries values between postingState() and a script's postings. requestOfScript() has to run
 * before postForScript(), which clears the date and the year mode that the request is filled from.
 * Afterwards the voucher number and the document's id are put back into the state for later steps.
 */
#include "posting/ScriptPosting.h"

#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <utility>

PostingRequest requestOfScript(const QString& tables, const QString& recognizeField, const QString& recognizeValue,
                               bool avalDore) {
    const PostingState& left = postingState();
    PostingRequest request(tables, recognizeField, recognizeValue, avalDore, left.PostingYearMode);
    request.PostingDate = left.PostingDate;
    request.MasterSaveSanadNum = left.MasterSaveSanadNum;
    request.DocumentDetailSanadNum = left.DocumentDetailSanadNum;
    return request;
}

QString postForScript(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit,
                      PostingRoutine post) {
    PostingState& left = postingState();
    // Cleared before the posting runs, so that they don't reach the next one even if post()
    // throws.
    left.PostingDate.clear();
    left.PostingYearMode.clear();
    const PostingResult result = post(form, request, beforeCommit);
    left.MasterSaveSanadNum = result.MasterSaveSanadNum;
    // Without a new document the previous id and DocumentDetailSanadNum stay, so a further attempt
    // can still use that voucher.
    if (result.posted.rasidNum != 0) {
        left.LastEditRasidNum = result.posted.rasidNum;
        left.DocumentDetailSanadNum = 0;
    }
    return result.answer;
}

QString leftPostingDate() {
    return postingState().PostingDate;
}

QString takePostingDate() {
    return std::exchange(postingState().PostingDate, {});
}

bool takeNextYearMode() {
    return sameName(std::exchange(postingState().PostingYearMode, {}).trimmed(), u"newyear");
}

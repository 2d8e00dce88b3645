// Saving and posting the document in the window. The save is one transaction and the posting another: a document that
// could not be posted stays complete, and its next save posts it.
#pragma once

#include "forms/document/DocumentCall.h"

struct SaveRequest {
    QString fields;  // "FactorId,FactorNum"; a header without that number field does nothing
    bool posts = false;
    bool checksForStrays = true;             // voucher lines of the same number under another id refuse the posting
    std::optional<QString> otherKinds = {};  // "stype=1,atype=9"
    // "view-column[-view]": a save that would put rows into the first view, or take some from the second, is undone
    QString refusedRows = {};
};

// These set call.result to "OK" or "Busy", or leave it. Rights and the voucher's state are the caller's to test.
void SaveToMaster(DocumentCall& call, const SaveRequest& request);
void TestSave(DocumentCall& call, const SaveRequest& request);  // "Busy" where a save would refuse; stores nothing
void SaveToMasterOS(DocumentCall& call, const SaveRequest& request);   // only posts, whatever `posts` says
void SaveToMasterEbt(DocumentCall& call, const SaveRequest& request);  // only posts, also lines without amounts

QStringList vouchersOfLines(const QString& condition);  // numbers; `condition` selects rows of Documents
bool standInFinalVoucher(const QString& lines);         // this user may not change the lines' voucher

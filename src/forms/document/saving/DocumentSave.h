// Saving and posting the document in the window. The save is one transaction and the posting another: a document that
// could not be posted stays complete, and its next save posts it.
#pragma once

#include "forms/document/DocumentCall.h"

struct SaveRequest {
    QString fields;  // "FactorId,FactorNum": fields of id and number; no save without the number field
    bool posts = false;
    bool checksForStrays = true;             // voucher lines of the same number under another id refuse the posting
    std::optional<QString> otherKinds = {};  // kinds of a copy to save, as "stype=1,atype=9"
    // "view-column[-view]": a save that would put rows into the first view, or take some from the second, is undone
    QString refusedRows = {};
};

// The functions that save or post set call.result to "OK" or "Busy", or leave it as it was. The caller tests the user's
// rights and whether the voucher is final.
void SaveToMaster(DocumentCall& call, const SaveRequest& request);
void TestSave(DocumentCall& call, const SaveRequest& request);        // stores nothing; "Busy": a save would be refused
void SaveToMasterOS(DocumentCall& call, const SaveRequest& request);  // posts without saving, whatever `posts` says
// Posts without saving, also lines without amounts.
void SaveToMasterEbt(DocumentCall& call, const SaveRequest& request);

// Voucher numbers of the rows of Documents that `condition` selects.
QStringList vouchersOfLines(const QString& condition);
bool standInFinalVoucher(const QString& lines);  // true: this user may not change the voucher of the lines

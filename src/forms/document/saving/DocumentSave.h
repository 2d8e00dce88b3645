// Saving and posting the document in the window. These are two transactions: if the posting fails, the document is
// stored all the same, and can be posted later.
#pragma once

#include "forms/document/DocumentCall.h"

struct SaveRequest {
    QString fields;  // header fields of the document's id and number, as "FactorId,FactorNum"
    bool posts = false;
    bool checksForStrays = true;             // refuses to post if a cut-off save has left voucher lines behind
    std::optional<QString> otherKinds = {};  // kinds of the copy to save, as "stype=1,atype=9"; none: no copy
    // "view-column[-view]": a save that puts rows into the first view, or takes rows out of the second, is refused or
    // needs the user's Yes. Messages name such a row by the column.
    QString refusedRows = {};
};

// Callers test the user's rights first. "Busy" in call.result says that nothing was saved or posted.
void SaveToMaster(DocumentCall& call, const SaveRequest& request);
void TestSave(DocumentCall& call, const SaveRequest& request);        // checks without saving; "Busy": one has failed
void SaveToMasterOS(DocumentCall& call, const SaveRequest& request);  // posts without saving, whatever `posts` says
// Posts a cancelled document without saving it. Its voucher keeps the lines, though their amounts are 0.
void SaveToMasterEbt(DocumentCall& call, const SaveRequest& request);

// Numbers of the vouchers in which these lines stand. `condition`: on Documents.
QStringList vouchersOfLines(const QString& condition);
// Whether any of these lines is in a voucher that is final for this user. `lines`: condition on Documents.
bool standInFinalVoucher(const QString& lines);

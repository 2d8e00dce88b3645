// Saving and posting the document in the window. These are two transactions: if the posting fails after the save, the
// document stays stored, and can be posted later.
#pragma once

#include "forms/document/DocumentCall.h"

struct SaveRequest {
    QString fields;  // header fields of the document's id and number, as "FactorId,FactorNum"
    bool posts = false;
    bool checksForStrays = true;             // refuses to post again if a cut-off save has left voucher lines behind
    std::optional<QString> otherKinds = {};  // kinds of the copy to save, as "stype=1,atype=9"; none: no copy
    // Views of rows, as "ChequesTwice-FC16-ChequesMoved". New rows in the first view may be refused or asked about.
    // Rows of the last view mustn't change or go. Messages name a row by the column between. Either view may be
    // missing.
    QString refusedRows = {};
};

// Callers test the user's rights first. "OK" in call.result: the document was saved, perhaps without its voucher.
void SaveToMaster(DocumentCall& call, const SaveRequest& request);
void TestSave(DocumentCall& call, const SaveRequest& request);        // saves nothing; "Busy": a check has failed
void SaveToMasterOS(DocumentCall& call, const SaveRequest& request);  // posts without saving, whatever `posts` says
// Posts a cancelled document without saving it; writes nothing if `posts` is false. Posting rules for the whole
// document write their voucher lines even if the amount is 0.
void SaveToMasterEbt(DocumentCall& call, const SaveRequest& request);

// Numbers of the vouchers in which these lines stand. `condition`: SQL for lines in the table Documents.
QStringList vouchersOfLines(const QString& condition);
// Why this user can't change the voucher of one of these lines, such as a final one; "": he can change all. `lines`:
// SQL for this year's lines in Documents.
QString closedVoucherOf(const QString& lines);

// Compares cheques with the books when a document that moves them is saved: a colleague may have corrected a cheque
// since the window read it.
#pragma once

#include "forms/document/saving/StoredChange.h"
#include "toolkit/query/DualList.h"

// What the books say of a cheque, if no voucher line has brought it to the account from which the document takes it.
// `cheque` is a row of the view ChequesTwice. For bounced cheques, last year's books are asked, too.
ChangeAnswer answerOfBooks(const TDualList& cheque);

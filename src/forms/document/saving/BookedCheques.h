// Compares cheques with the books when a document that moves them is saved: a colleague may have corrected a cheque
// since the window read it.
#pragma once

#include "forms/document/saving/StoredChange.h"
#include "toolkit/query/DualList.h"

// Whether the books have the cheque as the document says (Done), with other data (OtherInBooks), or not at all
// (NotInBooks). `cheque` is a row of the view ChequesTwice. A bounced cheque may be in last year's books.
ChangeAnswer answerOfBooks(const TDualList& cheque);

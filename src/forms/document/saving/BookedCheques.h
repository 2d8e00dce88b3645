// What is booked of a cheque is what the books have of it at the save: a colleague may have corrected it since the
// window read it.
#pragma once

#include "forms/document/saving/StoredChange.h"
#include "toolkit/query/DualList.h"

// About a row of ChequesTwice whose cheque no line has brought where the paper takes it from. Last year's may have.
ChangeAnswer answerOfBooks(const TDualList& cheque);

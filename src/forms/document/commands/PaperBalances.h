// Balances that a stored report may print, whichever command prints it. Variable.PaperBefore is the account's balance
// before the document's own voucher lines. Variable.PaperAfter is the balance after them, if it is still the balance of
// today. Variable.PaperOpen is what is open of the document today. So a copy that is printed months later tells nobody
// of money that he neither owes nor has. On papers of the walk-in customer both balances are empty.
#pragma once

#include "forms/document/DocumentCall.h"

void showPaperBalances(DocumentCall& call);

// What a stored report may say of balances, whichever command prints it, in Variable.PaperBefore, PaperAfter and
// PaperOpen: the account's before the document's own voucher lines; that behind them, while it still is the account's;
// and what is open of the document today. A copy that is printed months later tells nobody of money that he neither
// owes nor has. The walk-in customer owes nothing.
#pragma once

#include "forms/document/DocumentCall.h"

void showPaperBalances(DocumentCall& call);

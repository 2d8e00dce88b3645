#pragma once

#include "forms/document/DocumentCall.h"

// Fills the variables from which stored reports print the balance of the document's account. Variable.PaperBefore is
// the balance before the document, and Variable.PaperAfter the one after it. PaperAfter is empty once later lines have
// changed the balance, so that a copy printed months later names no outdated debt. Variable.PaperOpen is the part of
// the document's amount that is still open today. Both balances are empty for the walk-in customer.
void showPaperBalances(DocumentCall& call);

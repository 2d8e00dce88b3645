#pragma once

#include "forms/document/DocumentCall.h"

// Fills the variables from which stored reports print the account's balance before and after the document
// (Variable.PaperBefore, Variable.PaperAfter), and what the document leaves open (Variable.PaperOpen). PaperAfter is
// empty unless it is today's balance, so that a copy printed months later names no outdated debt.
void showPaperBalances(DocumentCall& call);

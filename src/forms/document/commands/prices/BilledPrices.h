#pragma once

#include "forms/document/commands/prices/LastBill.h"

// Gives a return that another party has begun over a stored one its own prices and VAT. Other documents stay as they
// are.
void priceNextReturn(DocumentCall& call);
// Looks up whether VAT was a cost on the bill of the goods that the same party returns on another day.
void noteVatOfNextReturn(const DocumentCall& call);

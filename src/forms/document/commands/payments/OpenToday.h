// What is paid with the document on show, and what is open of it today.
#pragma once

#include "forms/document/DocumentCall.h"

// The stored document keeps what was paid with it; the one on show becomes a new document: nothing is paid with it yet,
// unless "All cash" or "All by card" was pressed since the document was read, which then takes the new one's whole
// total.
void payNextPaper(DocumentCall& call);

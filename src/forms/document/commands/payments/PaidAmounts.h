// What a document comes to and what was paid of it, on show and in the books.
#pragma once

#include "catalog/PaperFields.h"
#include "forms/document/DocumentCall.h"

Amount headerAmount(const DocumentCall& call, const QString& field);
Amount totalOf(const DocumentCall& call);
Amount leftToPay(const DocumentCall& call);

bool isPurchase(const DocumentCall& call);  // a purchase or a return of purchased goods
bool isOwedToUs(const DocumentCall& call);  // a sale, or goods that go back to their supplier
bool isReturn(const DocumentCall& call);
// Whether the document is a walk-in customer's. What he doesn't pay or get by card or bank, he pays or gets in cash: in
// sales, purchases and both kinds of returns. A purchase is his only if its field F32 names him, which the form writes
// before the first save: an older program has left purchases without it open, and they may have been paid since.
bool isWalkIn(const DocumentCall& call);
bool isWalkIn(const DocumentCall& call, const QString& party);

QString workingDateOf(const TZyQuery& stored);    // the working date of its last save; "": the books don't keep it
TZyQuery storedHeader(const DocumentCall& call);  // the header in the books; no record while the document is new
Amount storedAs(const TZyQuery& stored, const QString& field);
Amount totalOf(const TZyQuery& stored);
Amount paidAsStored(const DocumentCall& call, const TZyQuery& stored);  // stored cash and card amount, added up
bool isSameParty(const DocumentCall& call, const TZyQuery& stored);

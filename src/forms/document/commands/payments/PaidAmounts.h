// What a document says of the money that is paid with it: C1 is its total, C2 the cash, and C3, or another field that
// the form names, what was paid by card or bank.
#pragma once

#include "forms/document/DocumentCall.h"

Amount paidIn(const DocumentCall& call, const QString& field);
Amount leftToPay(const DocumentCall& call);

bool isPurchase(const DocumentCall& call);  // or a return of one
bool isOwedToUs(const DocumentCall& call);  // sales, and goods that go back to their supplier
bool isReturn(const DocumentCall& call);
// Cash of the walk-in customer is only what he hasn't paid otherwise. Who buys from him may still owe it.
bool isWalkIn(const DocumentCall& call);
bool isWalkIn(const DocumentCall& call, const QString& party);

TZyQuery storedHeader(const DocumentCall& call);  // as it stands in the books; without rows while it is new
Amount storedAs(const TZyQuery& stored, const QString& field);
Amount paidAsStored(const DocumentCall& call, const TZyQuery& stored);  // in cash and by card
bool isSameParty(const DocumentCall& call, const TZyQuery& stored);

Amount owedBesides(const DocumentCall& call);  // by the party, but for what the document itself has booked

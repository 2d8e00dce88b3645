// Payments in a document's header: C1 is the total, C2 the cash, and C3, or another field that the form names, the
// amount paid by card or bank.
#pragma once

#include "forms/document/DocumentCall.h"

Amount paidIn(const DocumentCall& call, const QString& field);
Amount leftToPay(const DocumentCall& call);

bool isPurchase(const DocumentCall& call);  // a purchase or a return of purchased goods
// Whether the document is a walk-in customer's. His cash is always the rest that he hasn't paid by card. Purchases
// don't count, since the shop may still owe their price.
bool isWalkIn(const DocumentCall& call);
bool isWalkIn(const DocumentCall& call, const QString& party);

TZyQuery storedHeader(const DocumentCall& call);  // the header in the books; no record while the document is new
Amount storedAs(const TZyQuery& stored, const QString& field);
bool isSameParty(const DocumentCall& call, const TZyQuery& stored);

Amount owedBesides(const DocumentCall& call);  // what the party owes, without the document's own voucher lines

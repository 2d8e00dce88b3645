// What the books say of the party's money that may pay a document. Nobody is asked here.
#pragma once

#include "forms/document/DocumentCall.h"

struct Phrase;

// Lines on the party's account behind those of the stored document: whether money or goods came, and what they come to.
struct Since {
    bool came = false;
    Amount sum = {};
};
Since sinceStored(const DocumentCall& call, const TZyQuery& stored);

// Money that the user is asked about, with the words for it.
struct Proposal {
    MoneyBefore money;
    const Phrase* says = nullptr;
};
Proposal proposedMoney(const DocumentCall& call);

// Money above the stored total, and what was paid ahead of a payment: nobody needs to be asked about that.
MoneyBefore knownMoney(const DocumentCall& call, const TZyQuery& stored);

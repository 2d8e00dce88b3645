// What the books say of the party's money that may pay a document. Nobody is asked here.
#pragma once

#include "forms/document/DocumentCall.h"

struct Phrase;

// Lines on the party's account since the stored document was posted. `came`: some stand on the side that pays such a
// document. `sum`: the total of that side less the total of the other.
struct Since {
    bool came = false;
    Amount sum = {};
};
Since sinceStored(const DocumentCall& call, const TZyQuery& stored);

// Money that the user may be asked about, and the sentence that tells him of it.
struct MoneyProposal {
    MoneyBefore money;
    const Phrase* says = nullptr;
};
MoneyProposal proposedMoney(const DocumentCall& call);

// Money from before that the books explain, so that nobody is asked. Above 0: a part of the document that had been paid
// ahead. Below 0: what was paid beyond the total, and has gone back to the party or settled other debts.
MoneyBefore knownMoney(const DocumentCall& call, const TZyQuery& stored);

// What the books say of the party's money that may pay a document. Nobody is asked here.
#pragma once

#include "forms/document/DocumentCall.h"

struct Phrase;

// Lines on the party's account after those of the stored document: whether money or goods came, and the sum of these
// lines.
struct Since {
    bool came = false;
    Amount sum = {};
};
Since sinceStored(const DocumentCall& call, const TZyQuery& stored);

// Money that the user is asked about, with the words for it.
struct MoneyProposal {
    MoneyBefore money;
    const Phrase* says = nullptr;
};
MoneyProposal proposedMoney(const DocumentCall& call);

// Money from before about which nobody is asked. Either more than the total of the stored document was paid, and the
// party has got the surplus since or owed it for other things. Or the party had paid a part of the document ahead, and
// this part also counts if the total has come down.
MoneyBefore knownMoney(const DocumentCall& call, const TZyQuery& stored);

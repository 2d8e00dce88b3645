// "10 % off": an amount of the header that is typed as a percentage stays that share of a sum, until somebody types an
// amount. The header keeps the percentage beside the amount: T0D beside T0. The window sees to that and not the form,
// since most shops have forms of their own, which lack whatever is new.
#pragma once

#include "forms/document/DocumentCall.h"

void findPercentages(const DocumentCall& call);  // called once the window has its fields

// Called when a document was read, saved or begun. A stored percentage that isn't the amount's stays in the books
// without effect: another program has written the amount, or the document's own form adds both up.
void readPercentages(const DocumentCall& call);

// Called before the field's exit script, when the user has typed there.
void takeTypedPercentage(const DocumentCall& call, const TZyColumn& field);

// Takes the percentages of amounts that were copied from another header. `fields`: those that were copied.
void copyPercentages(const DocumentCall& call, const TZyQuery& header, const QStringList& fields);

// Called behind each command. Amounts follow their sum, whichever script has worked it out.
void followSums(const DocumentCall& call);

bool followsSum(const DocumentCall& call, QStringView amount);

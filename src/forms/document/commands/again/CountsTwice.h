// Questions before a save about goods or money that other papers may have already. Enter answers "No".
// Everyday cases aren't asked about, such as the next instalment of a debt.
#pragma once

#include "forms/document/DocumentCall.h"

// Whether the party is the walk-in customer. That is many people, whose papers tell nothing of each other.
bool isOfWalkIn(const DocumentCall& call);

// Asks whether the goods or money in `lines` may count twice. "No" stops the script. After a "Yes", the next attempt to
// save asks again only if `lines` have changed.
void askAboutTwice(DocumentCall& call, const QStringList& lines);

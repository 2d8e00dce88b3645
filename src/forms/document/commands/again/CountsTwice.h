// Questions about goods or money that papers of the same party have already. Before the save, the user reads where they
// stand and is asked once, and Enter answers "No". Everyday cases aren't asked about: money that is still owed, one
// item bought twice a day, and what was entered in the same way before.
#pragma once

#include "forms/document/DocumentCall.h"

// Walk-in customers are many people, whose papers tell nothing of each other.
bool isOfWalkIn(const DocumentCall& call);

// Names goods or money with the paper that has them already: "pen 7 (Stock receipt 1)".
QString standsIn(const QString& what, const Amount& figure, const QString& paper);

// Asks about such lines, and stops the script unless the user lets them stand. If the save is refused later, the next
// one doesn't ask again.
void askAboutTwice(DocumentCall& call, const QStringList& lines);

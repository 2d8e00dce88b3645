// Before a paper counts goods or money that papers of its party have already, it says where they stand and asks: once,
// before the save, with No in front. What shops do every day isn't asked about: money that is still owed, one thing
// bought twice a day, and what was entered in the same way before.
#pragma once

#include "forms/document/DocumentCall.h"

bool isOfWalkIn(const DocumentCall& call);  // many people, whose papers tell nothing of each other

QString standsIn(const QString& what, const Amount& figure, const QString& paper);  // "pen 7 (Stock receipt 1)"

// Stops the script unless the user lets such lines stand. A save that is refused later doesn't ask again.
void askAboutTwice(DocumentCall& call, const QStringList& lines);

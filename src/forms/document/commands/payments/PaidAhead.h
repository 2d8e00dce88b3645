// Who left money before, for a repair, a cake or a suit, fetches it for the rest.
#pragma once

#include "forms/document/DocumentCall.h"

// Before a sale or purchase is saved that says more was paid now than was left to pay. `cash` is a header field.
void askAboutAdvance(DocumentCall& call, const QString& cash);

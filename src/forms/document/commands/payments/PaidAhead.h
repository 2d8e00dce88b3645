// Who left money before, for a repair, a cake or a suit, fetches it for the rest.
#pragma once

#include "forms/document/DocumentCall.h"

// Before a sale or purchase is saved that says that all of it was paid now. `cash` is the header's field for that.
void askAboutAdvance(DocumentCall& call, const QString& cash);

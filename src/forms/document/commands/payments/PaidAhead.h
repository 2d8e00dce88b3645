// Money that a customer left before he got the goods, or that a supplier got before he sent them.
#pragma once

#include "forms/document/DocumentCall.h"

// How much of it may pay this document. `cash` is the header's field for what is paid now.
Amount paidAhead(const DocumentCall& call, const QString& cash);

// Before a document is saved that says that all of it was paid now. A No holds for the money that lies there, until the
// program ends: the next day it may well be meant for what is sold.
void askAboutAdvance(DocumentCall& call, const QString& cash);

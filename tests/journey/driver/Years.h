// From one set of books to the other, and into the next year.
#pragma once

#include "Bookkeeper.h"

// Past the offer of a backup; `books` is the end of the entry's caption.
void leavesFor(Bookkeeper& she, const QString& books);
void changesTo(Bookkeeper& she, const QString& books);

Bookkeeper& carriesOver(Bookkeeper& she);
Bookkeeper& carriesOverAgain(Bookkeeper& she);

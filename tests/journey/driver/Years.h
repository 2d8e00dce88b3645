// From one set of books to the other, and into the next year.
#pragma once

#include "Bookkeeper.h"

// `books` is the end of the entry's caption.
void startsIn(Bookkeeper& she, const QString& books);  // a start with several books opens none
// Past the offer of a backup.
void leavesFor(Bookkeeper& she, const QString& books);
void changesTo(Bookkeeper& she, const QString& books);

Bookkeeper& carriesOver(Bookkeeper& she);
Bookkeeper& carriesOverAgain(Bookkeeper& she);

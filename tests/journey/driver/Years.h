// From one set of books to the other, into the next year, and to another computer.
#pragma once

#include "Bookkeeper.h"

#include <QFileInfo>

// `books` is the end of the entry's caption.
void startsIn(Bookkeeper& she, const QString& books);  // a start with several books opens none
// Past the offer of a backup.
void leavesFor(Bookkeeper& she, const QString& books);
void changesTo(Bookkeeper& she, const QString& books);

Bookkeeper& carriesOver(Bookkeeper& she);
Bookkeeper& carriesOverAgain(Bookkeeper& she);

QString backsUp(Bookkeeper& she, const QString& folder);  // the open books; its file
QFileInfo lastBackup();                                   // made in the backup window
Bookkeeper& choosesBackup(Bookkeeper& she, const QString& backup);
void restores(Bookkeeper& she, const QString& backup);  // in place of the open books

// The opening of the books `next` is what `old` holds now, by account, cheque, loan and item. Stock and result change
// at the year's end, so their accounts count together.
void opensAsTheOldYearClosed(Bookkeeper& she, const QString& old, const QString& next);

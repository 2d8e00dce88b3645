// What must hold in the books whatever was typed. All of it runs in the program's thread.
#pragma once

#include <QStringList>

// Accounts, goods, documents and voucher lines with all that was typed into them, sorted; without the program's own
// numbers of rows and without who changed them when.
QStringList contentOfBooks();
QString differenceOf(const QStringList& before, const QStringList& after);  // its first rows; empty: none

void noteGroups();            // once, before the work
QStringList faultsOfBooks();  // the program's own check of the whole book, and more; for when no window is open

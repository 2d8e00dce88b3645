// What must hold in the books whatever was typed. All of it runs in the program's thread.
#pragma once

#include <QStringList>

QStringList inBooks(const QString& statement);  // its rows, cells with " | " between them

void noteGroupsOfAccounts();  // once, before the work
QStringList faultsOfBooks();  // the program's own check of the whole book, and more; for when no window is open

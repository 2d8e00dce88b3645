// Which users have the program open on this data folder, and in whose books. The marks end with the process, also when
// that is killed.
#pragma once

#include <QString>

void signIn(int user, const QString& books = {});  // books: a database; "" while none is open
void signOut();
bool isAtWork(int user);                      // in another program than this one
QString peopleInBooks(const QString& books);  // in other programs: a line for a question, "" for nobody

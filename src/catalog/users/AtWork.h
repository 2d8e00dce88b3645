// Which users have the program open on this data folder, and in whose books. The marks end with the process, also when
// that is killed.
#pragma once

#include <QString>

void signIn(int user, const QString& books);  // a database; "" while none is open
void signOut();
bool isAtWork(int user);                      // in the open books, in another program than this one
bool hasLeft(int user);                       // certainly: whatever he held in them is free
QString peopleInBooks(const QString& books);  // in other programs: a line for a question, "" for nobody

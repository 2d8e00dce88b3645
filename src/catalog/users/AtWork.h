// Users who have the program open on this data folder, and the books in which they work. A user's mark ends with the
// process, even if that is killed.
#pragma once

#include <QString>

void signIn(int user, const QString& books);  // a database; "" while none is open
void signOut();
bool isAtWork(int user);                      // another program has these books open for the user
bool hasLeft(int user);                       // the user has certainly gone, and his locks in these books are free
QString peopleInBooks(const QString& books);  // names users who work there in other programs; "": nobody

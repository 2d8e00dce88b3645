// Which users have the program open on this data folder, and in whose books. The marks end with the process, also when
// that is killed.
#pragma once

#include <QString>

void signIn(int user, const QString& books);  // a database; "" while none is open
void signOut();
bool isAtWork(int user);                      // another program has these books open for the user
bool hasLeft(int user);                       // the user has certainly gone, and his locks in these books are free
QString peopleInBooks(const QString& books);  // names those who work there in other programs; "": nobody does

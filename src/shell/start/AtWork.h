// Which users have the program open on this data folder. The mark ends with the process, also when that is killed.
#pragma once

void signIn(int user);
void signOut();
bool isAtWork(int user);  // in another program than this one

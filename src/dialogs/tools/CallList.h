// The list of telephone calls, as a text in which the user may also write. It is kept in Tel.txt; the calls alone
// stand once more in the file tlst.
#pragma once

#include <QString>

void showCallList();  // returns at once
void addToCallList(const QString& line);

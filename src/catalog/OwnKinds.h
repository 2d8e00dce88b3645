// Kinds of documents that users made with definitions of their own. The views behind the lists know the others.
#pragma once

#include <QStringList>

int formOfOwnKind(int sType, int aType, int vType);  // its ObjectID: the first one's, 0 for all other kinds
void addNamesOfOwnKinds(QStringList& names, QStringList& codes);  // of each AType that isn't among the codes

// Which forms write the documents of a kind. Users make forms, too, and the views behind the lists know only the
// others.
#pragma once

#include <QStringList>

// The ObjectID of the form that opens a document: among those of its kind and variant the one that posted it, else the
// first. That number alone counts only where none has them, since another computer numbers its forms anew. 0: there is
// none, or the line was typed by hand.
int formOfDocument(int posted, int sType, int aType, int vType);
void addNamesOfOwnKinds(QStringList& names, QStringList& codes);  // of each AType that isn't among the codes

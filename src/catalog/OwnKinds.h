// Which forms write the documents of a kind. Users make forms, too, and the views behind the lists know only the
// others.
#pragma once

#include <QStringList>

// The ObjectID of the form that opens a document. Of the forms with its kind and variant it is the one that posted the
// document, else the first. `posted` alone counts only where no form has that kind, since another computer numbers its
// forms anew. 0: no form opens it, or the line was typed by hand.
int formOfDocument(int posted, int sType, int aType, int vType);
void addNamesOfOwnKinds(QStringList& names, QStringList& codes);  // adds each AType of a form that isn't in `codes`

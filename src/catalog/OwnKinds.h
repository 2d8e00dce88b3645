// Forms that write the documents of a kind, also forms that users have made: the views behind the lists only know the
// program's own.
#pragma once

#include <QStringList>

// The ObjectID of the form that opens a document. Among the forms with the document's kind and variant, the one that
// posted it is taken, else the first; a sale from lists (Type 25) only if there is no other. `posted` alone counts only
// where no form has that kind, since another computer numbers its forms anew. 0: no form opens it, or the line was
// typed by hand.
int formOfDocument(int posted, int sType, int aType, int vType);
void addNamesOfOwnKinds(QStringList& names, QStringList& codes);  // adds each AType of a form that isn't in `codes`

// Notes changes of documents that are made elsewhere than in the document's own window.
#pragma once

#include "toolkit/query/ZyQuery.h"

// Notes the user and the time of a change. A window that has one of the documents open then asks before it overwrites
// the change. `ids`: document ids separated by commas, or a select that gives them.
void stampDocuments(TZyQuery& books, const QString& ids);
// As stampDocuments(), but without the user's name, which would mean that this user corrected the document.
void touchDocuments(TZyQuery& books, const QString& ids);

// User and time of a document's last change, for changes that aren't made in the document's own window.
#pragma once

#include "toolkit/query/ZyQuery.h"

// A window that has a stamped document open asks before it overwrites the change. `ids`: document ids separated by
// commas, or a select.
void stampDocuments(TZyQuery& books, const QString& ids);
void touchDocuments(TZyQuery& books, const QString& ids);  // notes the time alone: no user has corrected the document

// Notes user and time of a document's last change, where it wasn't changed in its own window.
#pragma once

#include "toolkit/query/ZyQuery.h"

// A window that has a stamped document open asks before it overwrites the change. `ids`: a list, or a select.
void stampDocuments(TZyQuery& books, const QString& ids);
void touchDocuments(TZyQuery& books, const QString& ids);  // the same, but the document doesn't count as corrected

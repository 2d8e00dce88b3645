// Who changed a document last, and when, where something else than its own window did.
#pragma once

#include "toolkit/query/ZyQuery.h"

// A window that has it open asks before it writes back what it knew. `ids`: a list, or a select.
void stampDocuments(TZyQuery& books, const QString& ids);
void touchDocuments(TZyQuery& books, const QString& ids);  // the same, but nobody has corrected them

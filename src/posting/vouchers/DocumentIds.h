// The ids by which voucher lines know the document that they came from.
#pragma once

#include "toolkit/query/ZyQuery.h"

// One that no line of that table has.
int drawDocumentId(TZyQuery query, const QString& lineTable);

// Document ids, by which voucher lines know the document that they came from.
#pragma once

#include "toolkit/query/ZyQuery.h"

// A new document id, which no voucher line of the table has yet.
int drawDocumentId(TZyQuery query, const QString& lineTable);

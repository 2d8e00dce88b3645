// Rows of a grid become stored documents without a document window: share holdings, stock, goods on consignment. Each
// save replaces what the last one wrote, in one transaction.
#pragma once

#include "toolkit/table/GridTable.h"

struct GridDocumentKind {
    QString year, sType, aType;
};

// Modes "1" and "2" (with that date) carry the rows into the second database as new documents, others keep one document
// for each holder of the company.
void SaveGridToSahm(GridTable& grid, const GridDocumentKind& kind, const QString& mode, const QString& postingDate);
void SaveGridToFactor(GridTable& grid, const GridDocumentKind& kind, const QString& mode, const QString& postingDate);

// Goods on consignment that come in, and those that go back: one document for neighbouring rows of an account …
void SaveGridToAmaniFactorNew(const GridTable& grid, const GridDocumentKind& in, const GridDocumentKind& back);
// … or one for each row.
void SaveGridToAmaniFactor(const GridTable& grid, const GridDocumentKind& in, const GridDocumentKind& back);

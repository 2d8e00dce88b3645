// Stores the rows of a grid as documents without a document window: share holdings, stock, goods on consignment. A save
// replaces the documents of the former save in one transaction.
#pragma once

#include "toolkit/table/GridTable.h"

struct GridDocumentKind {
    QString year, sType, aType;
};

// Modes "1" and "2" (with that date) carry the rows into the second database as new documents, others keep one document
// for each holder of the company.
void SaveGridToSahm(GridTable& grid, const GridDocumentKind& kind, const QString& mode, const QString& postingDate);
void SaveGridToFactor(GridTable& grid, const GridDocumentKind& kind, const QString& mode, const QString& postingDate);

// Stores goods on consignment, incoming and returned ones. Neighbouring rows of an account share a document …
void SaveGridToAmaniFactorNew(const GridTable& grid, const GridDocumentKind& in, const GridDocumentKind& back);
// … or each row becomes a document.
void SaveGridToAmaniFactor(const GridTable& grid, const GridDocumentKind& in, const GridDocumentKind& back);

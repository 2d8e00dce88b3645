// Stores the rows of a grid as documents without a document window: share holdings, stock, goods on consignment. A save
// into the same books replaces what the former save has stored, in one transaction.
#pragma once

#include "toolkit/table/GridTable.h"

struct GridDocumentKind {
    QString year, sType, aType;
};

// Modes "1" and "2" carry the rows into the second database, each as a new document; mode "2" gives these documents
// `postingDate`. Other modes store the rows in the company's books, with one document for each holder.
void SaveGridToSahm(GridTable& grid, const GridDocumentKind& kind, const QString& mode, const QString& postingDate);
void SaveGridToFactor(GridTable& grid, const GridDocumentKind& kind, const QString& mode, const QString& postingDate);

// Stores incoming and returned goods on consignment. Neighbouring rows of an account share a document.
void SaveGridToAmaniFactorNew(const GridTable& grid, const GridDocumentKind& in, const GridDocumentKind& back);
// Stores incoming and returned goods on consignment, each row as a document of its own.
void SaveGridToAmaniFactor(const GridTable& grid, const GridDocumentKind& in, const GridDocumentKind& back);

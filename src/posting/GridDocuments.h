// Stores the rows of a grid as documents, without a document window: share holdings, stock, or goods on consignment.
// Consignments replace those that earlier saves stored for the same kinds and year.
#pragma once

#include "toolkit/table/GridTable.h"

struct GridDocumentKind {
    QString year, sType, aType;
};

// Store share holdings (Sahm) and stock (Factor). In the modes "1" and "2" the rows become new documents in the second
// company database, usually next year's: with the WorkingDate that the user has chosen in "1", with `postingDate` in
// "2". In other modes they replace all rows of this kind and year in the company's books, where each holder or account
// has one document.
void SaveGridToSahm(GridTable& grid, const GridDocumentKind& kind, const QString& mode, const QString& postingDate);
void SaveGridToFactor(GridTable& grid, const GridDocumentKind& kind, const QString& mode, const QString& postingDate);

// Stores goods on consignment: quantities above 0 in documents of the kind `in`, those below 0 in documents of the kind
// `back`. Neighbouring rows of the same account and kind share a document.
void SaveGridToAmaniFactorNew(const GridTable& grid, const GridDocumentKind& in, const GridDocumentKind& back);
// Stores goods on consignment, each row as a document of its own: of the kind `in` if the quantity is above 0, else of
// the kind `back`.
void SaveGridToAmaniFactor(const GridTable& grid, const GridDocumentKind& in, const GridDocumentKind& back);

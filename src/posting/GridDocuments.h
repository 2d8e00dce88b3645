// Rows of a grid become stored documents without a document window: share holdings, stock, goods on consignment. Each
// save replaces what the last one wrote, in one transaction.
#pragma once

#include "toolkit/table/GridTable.h"

// Modes "1" and "2" (with the posting date) carry the rows into the second database as new documents, others keep one
// document for each holder of the company.
void SaveGridToSahm(GridTable& grid, const QString& sType, const QString& aType, const QString& mode);
void SaveGridToFactor(GridTable& grid, const QString& sType, const QString& aType, const QString& mode);

// Goods on consignment under two kinds: the first for goods that come, the second for those that go back.
// One document for neighbouring rows of an account …
void SaveGridToAmaniFactorNew(const GridTable& grid, const QString& sType1, const QString& aType1,
                              const QString& sType2, const QString& aType2);
// … or one for each row.
void SaveGridToAmaniFactor(const GridTable& grid, const QString& sType1, const QString& aType1, const QString& sType2,
                           const QString& aType2);

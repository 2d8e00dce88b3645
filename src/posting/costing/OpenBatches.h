// Units left of each batch of goods. Sales don't name a batch: the store gives out the batch that expires first of its
// stock on that day, and returned goods belong to the batches that left last.
#pragma once

#include "toolkit/values/Amount.h"

#include <QString>

#include <vector>

struct OpenBatch {
    QString row;  // FacCode of the row that brought the batch
    QString item, number, expires, store;
    Amount left;
};

// Batches of the open year, also used-up ones. The batch that expires first comes first, batches without an expiry date
// last.
std::vector<OpenBatch> openBatches();

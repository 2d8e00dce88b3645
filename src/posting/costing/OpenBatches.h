// Units left of each batch of goods. Sales don't name a batch, so it is assumed that the store gives out what expires
// first, and that returned goods belong to the batches that left last.
#pragma once

#include "toolkit/values/Amount.h"

#include <QString>

#include <vector>

struct OpenBatch {
    QString row;  // FacCode of the row that brought the batch
    QString item, number, expires, store;
    Amount left;
};

// Batches of the year that the user works in, also used-up ones, in the order in which the store gives them out.
std::vector<OpenBatch> openBatches();

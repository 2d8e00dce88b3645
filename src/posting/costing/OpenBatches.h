// What is left of each batch of goods. A paper that sells doesn't name one: the store gives out what expires first of
// what is there on that day, and what comes back was of the batches that left last.
#pragma once

#include "toolkit/values/Amount.h"

#include <QString>

#include <vector>

struct OpenBatch {
    QString row;  // FacCode of its arrival
    QString item, number, expires, store;
    Amount left;
};

// Of the open year, also those that are used up; the first to expire on top, those without a date last.
std::vector<OpenBatch> openBatches();

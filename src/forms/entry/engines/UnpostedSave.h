// What a script saved in other tables before it posts the rows. After a refused posting the rows count as unsaved, and
// what their next save inserts takes the place of these records, or the document would stand twice.
#pragma once

#include "forms/entry/EntryCall.h"

struct InsertedRecord {
    QString table, keyField, key;
};

// By the command's first parameter, for a script may save in several places.
void noteInserted(const EntryCall& call, const std::vector<InsertedRecord>& records);
std::vector<InsertedRecord> refusedRecords(const EntryCall& call);  // of the document that is still on show

void noteSaved(const EntryCall& call);          // the rows, in whichever table
void notePostingStarts(const EntryCall& call);  // it counts as refused until it succeeds
void notePosted(const EntryCall& call);

// Records that a script has saved in other tables before it posts the rows. After a refused posting the rows count as
// unsaved. Their next save replaces these records, or the document would stand twice.
#pragma once

#include "forms/entry/EntryCall.h"

struct InsertedRecord {
    QString table, keyField, key;
};

// By the command's first parameter, for a script may save in several places.
void noteInserted(const EntryCall& call, const std::vector<InsertedRecord>& records);
std::vector<InsertedRecord> refusedRecords(const EntryCall& call);  // of the document that is still on show

void noteSaved(const EntryCall& call);          // the rows, in whichever table
void notePostingStarts(const EntryCall& call);  // the posting counts as refused until it succeeds
void notePosted(const EntryCall& call);

// Pieces with serial numbers in papers whose rows keep no numbers, such as counts of the stock. There a second scan of
// the same piece would hide that another one is missing.
#pragma once

#include "forms/document/DocumentCall.h"

class Column;

// True: the piece may be counted, and is noted. False: the paper has it already, and the user was told in passing.
// Whoever empties its row or sets it to 0 counts the item anew.
bool isFirstScan(DocumentCall& call, const QString& serial, const Column& item, const Column& count);
void storeCountedPieces(const DocumentCall& call, qint64 id);  // in the save's transaction

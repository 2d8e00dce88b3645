// Notes of a load for the later save: rows that only sum up earlier records, texts of the stored rows, and the newest
// voucher line of the books.
#pragma once

#include "forms/entry/EntryCall.h"

void noteForwardRows(const EntryCall& call, int count);  // the first rows sum up earlier records
std::vector<int> withoutForwardRows(const EntryCall& call, std::vector<int> rows);

// Notes that rows, or only some fields of them, hold the same as their records.
void noteStoredRows(const EntryCall& call, const std::vector<int>& rows, const QStringList& fields = {});
void forgetStoredRows(const EntryCall& call);
bool isAsStored(const EntryCall& call, int row);  // true: the row still holds the same as its record
// True: a save leaves the record's field alone, since nobody has changed it here, and it depends on no other field.
// Such a field is only shown, holds a code (which may have moved meanwhile), or belongs to an account or item; the
// amounts of a voucher line don't. In a pasted row, whose key is another, no field stays.
bool staysInRecord(const EntryCall& call, int row, const QString& field, const QString& key);
// True: the rows are accounts or goods whose codes and names are only shown, so that a new row could never be saved. If
// names can be typed, a script may give the code.
bool listsKnownCodes(const EntryCall& call);

int newestLine(const EntryCall& call);                                 // newest voucher line of the books
void noteNewestLine(const EntryCall& call);                            // if the window stores voucher lines
void noteSeenLines(const EntryCall& call, int newest);                 // lines that the user agreed to replace
bool hasUnseenLines(const EntryCall& call, const QString& condition);  // true: such lines were written since the load

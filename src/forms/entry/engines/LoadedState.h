// What a load leaves for the savers: which rows only sum up earlier records, what the others held, and how far the
// books had come.
#pragma once

#include "forms/entry/EntryCall.h"

void noteForwardRows(const EntryCall& call, int count);  // of other rows than before; they are the first ones
std::vector<int> withoutForwardRows(const EntryCall& call, std::vector<int> rows);

// They hold what their records hold, or these fields of them do.
void noteStoredRows(const EntryCall& call, const std::vector<int>& rows, const QStringList& fields = {});
void forgetStoredRows(const EntryCall& call);
bool isAsStored(const EntryCall& call, int row);  // and it still does
// Nobody has changed the field here, and it depends on no other: it is only shown, holds a code (which may have moved),
// or says something of an account or item, as the amounts of a voucher's line don't. Under another key, of a row that
// was pasted, nothing stays.
bool staysInRecord(const EntryCall& call, int row, const QString& field, const QString& key);
// Accounts or goods whose codes and names are only shown: a new row could never be saved. A script may give the code of
// one that is named.
bool listsKnownCodes(const EntryCall& call);

int newestLine(const EntryCall& call);                                 // of the vouchers
void noteNewestLine(const EntryCall& call);                            // where they are the definition's table
void noteSeenLines(const EntryCall& call, int newest);                 // the user agreed to replace them
bool hasUnseenLines(const EntryCall& call, const QString& condition);  // such lines were written since that

// The stored document whose rows or header values are taken into the open one: how it is asked for, found and read.
#pragma once

#include "actions/engines/rows/LastRow.h"
#include "forms/document/commands/LookUps.h"

void warnOfOldTotals();  // tells that the totals count an appended row only after Enter has passed it
void sayNothingFound();

QString askNumber(const QString& title, const QString& label);  // "": the user gave no number
QString askSourceNumber();

// Both conditions, joined by "And"; the script's may be empty.
QString narrowed(const Call& call, const QString& scriptCondition, const QString& condition);
QString headerMode(const QString& parameter);  // second word of a parameter such as "FactorRow-Header"; "": none
// Records of a table, in the order of its first column unless `order` says otherwise.
TZyQuery recordsOf(const QString& table, const QString& condition, const QString& order = "1");

// Copies these columns of the source into the header; empty names are passed over.
void copyToHeader(const Call& call, const TZyQuery& source, const QStringList& columns);
// Copies date, note, party, address and the like into the header. Columns that the source lacks are passed over.
void copyParty(const Call& call, const TZyQuery& source);

// Writes each item's price, from the column `list` of the table Material, into its row. The price of an unknown item is
// emptied.
void takeItemPrices(const Call& call, const QString& list, QStringView itemColumn, QStringView priceColumn);

// The stored document whose rows or header values are taken into the open one: how it is asked for, found and read.
#pragma once

#include "actions/engines/rows/LastRow.h"
#include "forms/document/commands/LookUps.h"

void warnOfOldTotals();  // tells that the totals count an appended row only after Enter has passed it
void sayNothingFound();

QString askNumber(const QString& title, const QString& label);  // "": the user cancelled, or typed no number
QString askSourceNumber();

// Joins both conditions; the script's may be empty.
QString narrowed(const Call& call, const QString& scriptCondition, const QString& condition);
QString headerMode(const QString& parameter);  // "Header" from a parameter such as "FactorRow-Header"
// Records of a table, in the order of its first column unless `order` says otherwise.
TZyQuery recordsOf(const QString& table, const QString& condition, const QString& order = "1");

// Copies these columns of the source; empty names are passed over.
void copyToHeader(const Call& call, const TZyQuery& source, const QStringList& columns);
// Copies date, note, account and address, as far as the source has them.
void copyParty(const Call& call, const TZyQuery& source);

// Every row takes its item's price from this column of Material; an item that isn't there has none.
void takeItemPrices(const Call& call, const QString& list, QStringView itemColumn, QStringView priceColumn);

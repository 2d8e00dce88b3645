// Voucher lines made by posting rules (rows of ObjectDoc). A rule names, for each column of a line, where its value
// comes from: a grid column, "Master.Field", "[Option]", "a+b" joined, and in rules for a whole document also
// "Sum(Price)", "Sum(Price,3)" rounded, "Kol(Field)" and "Moein(Field)" for the first levels of an account.
#pragma once

#include "catalog/FormInfo.h"
#include "posting/PostedLine.h"

// Names of accounts and centres that one posting has read, by column and code: most of its lines share a few.
using CodeNames = QHash<QString, QString>;

// Reads the names of all accounts that the rules name for the whole document in a single statement, since in an office
// each statement is a way to the server and back. Accounts of rows are read with their line.
void readAccountNames(TFormInfo& form, const std::vector<TDualList>& rules, CodeNames& names);

// The line that a rule gives for one row of the form's grid, without the numbers that only a voucher gives it.
// `relation`: "1" on the first line of a posting, then "2".
TDualList RowToSanad(TFormInfo& form, int row, const TDualList& rule, const QString& relation, CodeNames& names);

// The line that a rule gives for the whole document.
struct DocumentLine {
    TDualList record;
    VoucherTotals roundedOff;  // what rounding has taken off a column total, Sum()
};
DocumentLine SumToSanad(TFormInfo& form, const TDualList& rule, CodeNames& names);

bool isRowRule(const TDualList& rule);
// True: the row is marked as one that the rule doesn't post.
bool givesNoLine(const TDualList& rule, const GridTable& grid, int row);

double NextSanadOrder(TZyQuery query, const QString& table, int sanadNum);
void DeleteRows(GridTable& grid, int rasidNum, int objectNum);  // deletes the grid's rows of one posted document

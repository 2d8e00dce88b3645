// Makes voucher lines by posting rules (rows of ObjectDoc). A rule tells for each column of a line, except for
// descriptions, where the value comes from: a grid column, a header field ("Master.Field"), an option ("[Option]"), a
// fixed text, or several of these joined by "+". Rules for a whole document also know column totals, "Sum(Price)" or
// rounded to thousands "Sum(Price,3)", and the first levels of an account, "Kol(Field)" and "Moein(Field)".
#pragma once

#include "catalog/FormInfo.h"
#include "posting/PostedLine.h"

// Names of accounts and centres that a posting has read already, by column and code.
using CodeNames = QHash<QString, QString>;

// Reads with a single statement the names of the accounts that are the same for the whole document, since each
// statement to an office's server takes time.
void readAccountNames(TFormInfo& form, const std::vector<TDualList>& rules, CodeNames& names);

// Voucher line by a posting rule for a row, without the numbers that only the voucher gives; without amounts if the
// rule skips the row. `relation`: value for the column Relation, "1" in a posting's first call, then "2".
TDualList RowToSanad(TFormInfo& form, int row, const TDualList& rule, const QString& relation, CodeNames& names);

// The voucher line that a posting rule makes for the whole document.
struct DocumentLine {
    TDualList record;
    VoucherTotals roundedOff;  // decimals that rounding took from the line's column totals, Sum()
};
DocumentLine SumToSanad(TFormInfo& form, const TDualList& rule, CodeNames& names);

bool isRowRule(const TDualList& rule);
// True: the rule leaves out this row, since it has a 1 in the column that the rule's NoSanadForLine names.
bool givesNoLine(const TDualList& rule, const GridTable& grid, int row);

double NextSanadOrder(TZyQuery query, const QString& table, int sanadNum);
// Removes the lines of a document from a voucher's grid, not from the books. `objectNum`: the document's form.
void DeleteRows(GridTable& grid, int rasidNum, int objectNum);

// The month's instalments of each person's loans: taken in the table Vam, all or none, and summed into his row. Taking
// a month again takes nothing more.
#pragma once

#include "toolkit/table/GridTable.h"

enum class LoanRecord {
    PaidSoFar,       // TMondeh grows by each instalment
    WithBalance,     // TMondeh grows and MonVam falls by each instalment
    WithInstalment,  // TMondeh grows, and MonVam is the last instalment
    MonthByMonth     // V1 to V12 hold the instalments, TMondeh is their sum
};

struct LoanRule {
    LoanRecord record = LoanRecord::PaidSoFar;
    bool addsToCell = false;          // false: the row's sum starts at 0
    bool waitsForStart = true;        // nothing is due before the loan's year and its month StartMonths
    bool repaidShowsNothing = false;  // a repaid loan has no instalment, even in a month that was taken
};

// "year column,month column,[field of Vam:]key column,sum column", columns as Column::byName finds them. Whoever may
// only look sees the sums, and the loans stay as they are.
void takeInstalments(GridTable& table, int lastRow, const QString& parameters, const LoanRule& rule,
                     bool stores = true);

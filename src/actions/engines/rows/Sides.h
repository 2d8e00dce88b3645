// A balance on its side. Above zero is debit; sums stay exact and are rounded only where they are written.
#pragma once

#include "actions/engines/rows/Column.h"

QString roundedText(Amount amount);  // to the general decimals, without zeros at the end

enum class SideDecimals { General, All };
QString amountText(Amount amount, SideDecimals decimals);

// The balance without its sign into one of the two columns, "0" into the other.
void setSides(const Column& debit, const Column& credit, int row, Amount balance, SideDecimals decimals = {});

struct RunningBalance {
    Column debit, credit, balance;
    std::optional<Column> side;  // takes the word for debit or credit; without it the balance keeps its sign
    SideDecimals decimals = SideDecimals::General;
};
void writeRunningBalance(const RunningBalance& columns, int lastRow);

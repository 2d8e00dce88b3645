// Balance of an account in the books, and the ledger's columns that show it.
#pragma once

#include "actions/engines/rows/Column.h"

Amount balanceOn(const QString& account, const QString& day);  // at the end of the day; without a day, of all lines

class BalanceColumns {
public:
    explicit BalanceColumns(GridTable& ledger)
        : m_balance(Column::byField(ledger, u"Mande")), m_side(Column::byField(ledger, u"Flag")) {}
    void write(int row, Amount balance) const;

private:
    Column m_balance, m_side;
};

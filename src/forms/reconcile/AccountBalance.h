// What an account's balance was in the books, and the ledger's columns that show it.
#pragma once

#include "actions/engines/rows/Column.h"

Amount balanceOn(const QString& account, const QString& day);  // in its evening; without a day, of all that is booked

class BalanceColumns {
public:
    explicit BalanceColumns(GridTable& ledger)
        : m_balance(Column::byField(ledger, u"Mande")), m_side(Column::byField(ledger, u"Flag")) {}
    void write(int row, Amount balance) const;

private:
    Column m_balance, m_side;
};

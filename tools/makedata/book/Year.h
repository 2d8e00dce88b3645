// What happens in the shop from day to day. Goods are bought before they are sold, cheques are collected when they fall
// due, and every document balances.
#pragma once

#include "Ledger.h"
#include "Shop.h"

#include <deque>

class Year {
public:
    Year(Ledger& ledger, Shop& shop, Random& random, int year, int voucherLines);
    void run();

private:
    struct Pending {  // a cheque on its way
        int dueDay;
        qint64 amount;
        Cheque cheque;
    };

    Ledger& m_ledger;
    Shop& m_shop;
    Random& m_random;
    int m_year, m_lines;
    int m_day = 0;  // from 0
    qint64 m_cash = 0, m_bank = 0;
    std::deque<Pending> m_received, m_issued;
    int m_chequeNumber = 100000;

    QString dateOf(int day) const;
    int room() const { return m_lines - m_ledger.lineCount(); }
    bool hasRoom() const;  // for a whole document, with some lines left for the year's end

    void openBooks();
    void businessOf(int lines);
    void bankTheCash();
    void payBills();
    void closeBooks();

    void sell();
    void buy(Party& supplier, const std::vector<Item*>& goods);
    void restock();
    void takeBack();
    void receiveMoney();
    void payMoney();
    void receiveCheque(Party& customer, qint64 amount);
    void issueCheque(Party& supplier, qint64 amount);
    void settleCheques();
    Cheque newCheque(const Party& drawer, int dueDay);

    Party* debtor(qint64 atLeast);
    Party* creditor(qint64 atLeast);
};

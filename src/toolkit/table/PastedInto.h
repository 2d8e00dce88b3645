// What a window knows of itself, and its grid doesn't, when a list is pasted there.
#pragma once

#include "toolkit/table/KnownTexts.h"
#include "toolkit/values/Amount.h"

#include <vector>

class ListProposal;

struct PastedInto {
    QString name = {};           // of its form, under which it remembers lists
    std::vector<int> keys = {};  // columns that together name a row, and may not repeat; empty: rows may repeat
    bool hasChosenRow = true;    // he has gone to the cursor's row himself
    CodesInBooks inBooks = noBooks;
    QString day = {};         // which all rows get; empty: they have none
    QString party = {};       // code of the account that all rows are for; empty: none yet
    Amount vat = {};          // per cent that the paper adds to its rows
    bool hasOneSide = false;  // its rows have a debit or a credit, never both
    bool isUntyped = false;   // nobody types its rows: a file replaces them, and fills any column
    // Ending of the fields for money below these titles: "Ex" if the paper or the titles name another currency.
    std::function<QString(const QStringList& titles)> moneyIn = [](const QStringList&) { return QString(); };
    // A warning if the titles, or signs beside the figures, name another money than that of the books.
    std::function<QString(const QStringList& told)> otherMoney = [](const QStringList&) { return QString(); };
    std::function<void(int row)> beforeDeletion = [](int) {};  // of a row that the list replaces
    std::function<bool(ListProposal& list)> show = [](ListProposal&) { return true; };  // false: the user declines
};

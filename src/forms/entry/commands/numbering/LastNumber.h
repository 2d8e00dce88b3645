// Finds the last number in the voucher lines, for a kind of document or an account's cheque book. The number isn't
// reserved: two stations that ask at once get the same.
//
//     number column; account column[@detail column]; account[-second account | *linking column][-|*condition][@detail]
#pragma once

#include "forms/entry/EntryCall.h"

struct NumberSearch {
    // Without an account column the largest number of the kind counts, else the one that was posted last.
    bool ofAllYears = false;
    bool ofOwnAType = false;
    std::optional<int> SType = {};   // in place of the definition's
    bool usesPostingAccount = true;  // to the account under which the cheques of a bank account are posted
};

struct UsedNumber {
    QString number = QStringLiteral("0");
    QString accountName, detailName;  // value names
    QString account, detail;
    QString kind;  // the condition for the lines that were searched; empty where no account was
};
UsedNumber lastUsedNumber(const EntryCall& call, const NumberSearch& search);

QString largestInBooks(const EntryCall& call, const QString& column, const QString& condition);  // "0": none
QString numberAfter(const QString& number);                                                      // no number is 0
QString largerNumber(const QString& first, const QString& second);

// The columns whose script of entering, or its first parameter, holds the word.
std::vector<int> columnsEnteredWith(const GridTable& grid, QStringView word);

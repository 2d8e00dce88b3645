// Creating, changing and deleting a code with all that hangs on it: its levels and rights, its parent's count, its twin
// among the detail accounts, its links, the sizes of an item, the two cheque accounts of a bank. Each is one
// transaction, and answers what the user should be told afterwards.
#pragma once

#include "actions/engines/codes/CodedTable.h"
#include "catalog/codes/CodePlaces.h"

#include <optional>

// The accounts below the banks' parent have one of the same piece below each of two other parents.
struct BankAccounts {
    QString banks, received, payable;

    static BankAccounts named(const QString& options);  // reads "BanksKol,AsnadD,AsnadP"; any other text names none
    bool serves(const QString& parent) const { return !banks.isEmpty() && parent == banks; }
};

struct CodeChange {
    const CodedTable& table;
    QString code, parent;
    int level = 0;
    TDualList record = {};  // what was typed
    BankAccounts bank = {};
    bool longCodes = false, buildsFullName = false, alsoInPhoneBook = false;
};

std::optional<QStringList> createCode(const CodeChange& change);  // nothing when the code exists
QStringList changeCode(const CodeChange& change);

struct CodeDeletion {
    const CodedTable& table;
    const CodePlaces& places;
    QString code, parent;
    QString operations = {};  // the table whose rows keep a code; empty: none was named
    int source = 0;           // of that table
    BankAccounts bank = {};
    bool reachesRemoteCopy = true;

    bool isBooked(const QString& code) const;  // in that table, else in the vouchers
    CodeUse useOf(const QString& code) const;  // wherever the program may have written it, if a table was named
};

QStringList deleteCode(const CodeDeletion& deletion);

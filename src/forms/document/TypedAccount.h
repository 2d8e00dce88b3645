// An account that was typed into a cell or field of a document, perhaps as the next document's party.
#pragma once

#include "forms/document/DocumentCall.h"

struct TypedAccount {
    // Finds an account by its code, its short code or the beginning of its name. Groups of accounts aren't found, since
    // nobody pays a group. Digits alone don't count as the beginning of a name.
    static TypedAccount find(const QString& typed);
    bool isNone() const { return code.isEmpty(); }

    QString code, name;
};

bool takesAccounts(const TZyColumn& column);
// Whether a number there is an amount, whatever account has that code: it is short, or round and no quantity. Behind a
// forgotten save a short one may be meant as a code.
bool isAmountThere(const DocumentCall& call, const TZyColumn& column, const QString& typed);
bool holdsMoney(const QString& code);  // the account is a cash box or bank

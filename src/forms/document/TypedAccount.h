// An account that was typed into a cell or field of a document, and whether it can stand there.
#pragma once

#include "forms/document/DocumentCall.h"

struct TypedAccount {
    // Finds an account as a search does: by its code, its short code or the beginning of its name. Groups of accounts
    // aren't found, since nobody pays a group. Figures alone are no beginning of a name.
    static TypedAccount find(const TFormInfo& form, const TZyColumn& column, const QString& typed);

    bool isNone() const { return code.isEmpty(); }
    // Whether the account, or its code as plain text, fits into the cell. A cell for accounts takes those that its list
    // offers, but none of the party's own group, and in a new row no person in place of the proposed cash box. The
    // first cell of a new row with items or cheques takes no account.
    bool mayStandIn(const DocumentCall& call, const TZyColumn& column) const;
    // Whether the typed code can only mean the next paper's party: it is no item, no amount, and no cash box or bank in
    // a cell for accounts.
    bool isSurelyParty(const TZyColumn& column, const QString& typed) const;

    QString code, name;
    bool isTypedByCode = false;  // the user typed the full code, not a short code or name
    bool holdsMoney = false;     // the account is a cash box or bank
    bool replacesMoney = false;  // the cell held a cash box or bank before
    bool isLikeParty = false;    // the account is in the same group as the paper's party
};

bool takesAccounts(const TZyColumn& column);
bool isItem(const QString& typed);  // a barcode, code or part of a name that finds an item

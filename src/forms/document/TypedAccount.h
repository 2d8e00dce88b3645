// An account that was typed into a cell or field of a document, and whether it can stand there.
#pragma once

#include "forms/document/DocumentCall.h"

struct TypedAccount {
    // Finds an account by its code, its short code or the beginning of its name. Groups of accounts aren't found, since
    // nobody pays a group. Digits alone don't count as the beginning of a name, and where goods stand, the text of an
    // item means that.
    static TypedAccount find(const TFormInfo& form, const TZyColumn& column, const QString& typed);

    bool isNone() const { return code.isEmpty(); }
    // Whether the text may be meant for this cell, as an account, an item, a note or an amount. False: the user has
    // gone on to the next party.
    bool mayStandIn(const DocumentCall& call, const TZyColumn& column) const;
    // Whether a note in this cell may name the account: a bank, or in a paper that names no person, such as the rent's,
    // whoever got the money.
    bool mayBeNotedIn(const DocumentCall& call, const TZyColumn& column) const;

    QString text;
    QString code, name;
    bool isTypedByCode = false;  // the text is the full code, not a short code or name
    bool isTypedInFull = false;  // the text is the full code or the whole name
    bool holdsMoney = false;     // the account is a cash box or bank
    bool isBelowMoney = false;   // the row above names a cash box or bank in this column
    bool isLikeParty = false;    // the account is in the same group as the paper's party
};

// The typed keys are no number or date, though the cell or field takes nothing else. They may be a party's name.
bool isMisread(const TZyColumn& column);
bool takesAccounts(const TZyColumn& column);
bool beginsRow(const DocumentCall& call, const TZyColumn& column);  // the cell is the first one of a new row
// Whether a number there is an amount, whatever account has that code: it is short or round. Behind a forgotten save a
// short one may be meant as a code.
bool isAmountThere(const DocumentCall& call, const TZyColumn& column, const QString& typed);
// Quick, unlike TypedAccount::find(), which reads the names of all accounts.
bool isAccountCode(const QString& typed);
bool isItem(const QString& typed);    // the text finds an item, as its barcode, its code or a part of its name
bool isCheque(const QString& typed);  // the books have a cheque with this number

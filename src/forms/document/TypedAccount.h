// An account that was typed into a cell or field of a document, and whether it can stand there.
#pragma once

#include "forms/document/DocumentCall.h"

struct TypedAccount {
    // As a search finds it: by code, short code, or what its name begins with. Nobody pays a group, and a figure alone
    // is the beginning of no name.
    static TypedAccount find(const TFormInfo& form, const TZyColumn& column, const QString& typed);

    bool isNone() const { return code.isEmpty(); }
    // The accounts of the rows are those that the cell's list offers, and beside a cash box others and banks: staff and
    // customers stand in the same list. A row that begins with an item or a cheque has none.
    bool mayStandIn(const DocumentCall& call, const TZyColumn& column) const;
    // Nothing else than the next paper's party: no item, no amount, and no bank in place of another one.
    bool isSurelyParty(const TZyColumn& column, const QString& typed) const;

    QString code, name;
    bool isTypedByCode = false;  // not by its short code or name
    bool holdsMoney = false;     // a cash box or bank
    bool replacesMoney = false;  // one stood in the cell
    bool isLikeParty = false;    // of the paper's party's group
};

bool takesAccounts(const TZyColumn& column);
bool isItem(const QString& typed);  // or what a search for one would show

// The voucher lines of a cash record, or of one operation of a cheque: accounts, amounts and descriptions. Where they
// go is decided in CashPosting.cpp.
#pragma once

#include "toolkit/query/DualList.h"

#include <vector>

struct CashLine {
    QStringList account;  // detail code and name, code and name
    QString debit, credit, note;
    QString partNote = {};  // of a part or petty-cash line: its F13
};

struct CashKind {
    QString name;             // in lower case
    int accountSet = 0;       // cash: not 0 debits the second party. Cheques: 0 the debit is split, 1 the credit
    QString partsTable = {};  // of split cheques

    bool isCheque() const { return name == u"dcheck" || name == u"pcheck"; }
    bool isPettyCash() const { return name == u"tankhah"; }
};

std::vector<CashLine> cashLines(const CashKind& kind, const TDualList& record);

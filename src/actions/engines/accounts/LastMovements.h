// Cheques in one state. A cheque is a run of records with the same key, of which the last one tells its state; the
// records are read backwards, so the statement's last cheque comes first.
#pragma once

#include "toolkit/query/ZyQuery.h"

struct ChequeChoice {
    QString state = {};  // such as "ExeKharj"; an unknown state limits nothing
    bool issued = false;
    QString placeField = {}, place = {};  // with a place, the last movement must have it in that field
    bool duesByWorkingDate = false, bankIsParentItself = false;
};

std::vector<int> lastMovements(TZyQuery& query, const ChequeChoice& choice);  // records, from 0

// A code and its children get other codes, and what was booked on them follows, in one transaction.
#pragma once

#include "actions/engines/codes/CodedTable.h"

struct CodeMove {
    CodedTable table;
    QString from, to;

    enum class Rows { Stay, Move, Copy };  // of the coded table. Where the new code exists already, its row stays too
    Rows rows = Rows::Move;
    bool movesBookings = true;
    QString filter = {};  // SQL, valid on voucher lines and headers
    // Further ones, of voucher lines or as "table.column": code, and name or "".
    std::vector<std::pair<QString, QString>> columns = {};
    bool changesForms = false;  // the caller exchanges the code there
};

QString obstacleTo(const CodeMove& move);        // in the user's words; "": the code can be moved
QStringList parentsAfter(const CodeMove& move);  // the groups that will hold the moved codes
void moveCode(const CodeMove& move);

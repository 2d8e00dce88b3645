// The call of the bank reconciliation's commands. It has two grids: the ledger's lines of one bank account, which are
// the window's own grid, and the lines of the bank's statement. Nothing that happens to them reaches the books.
#pragma once

#include "actions/Call.h"
#include "pickers/filter/FilterModel.h"
#include "toolkit/table/RamTable.h"

#include <set>

// Of an account's statement. Without a last day it ends with the account's last line.
struct AccountPeriod {
    QString account, from, to;
};

struct ReconcileState {
    AccountPeriod period;
    std::vector<int> carriedLedger, carriedBank;               // ids of the rows that an earlier statement left open
    std::set<std::pair<const GridTable*, int>> matchedBefore;  // rows that one has marked by hand, by their ids
    QString SqlCommandFilter;                                  // the condition of the page
    QString FillSGridSql, OrderByField;
    int LastObjectID = 0;  // another one than the definition's: the filter starts from its defaults
    int closingRowId = 0;  // the ledger row that holds the closing balance, wherever a click on a title has put it
    TRamTable RData;       // the ledger with subtotals
};

class ReconcileHost {
public:
    virtual ~ReconcileHost() = default;

    ReconcileState state;
    virtual GridTable& bankRows() = 0;
    virtual void showRows() = 0;  // returns when the window is closed; one on show stays as it is
    virtual void showFilter(const QList<FilterWords>& words) = 0;
    virtual void showOutcome(const QString& text) = 0;  // of the last matching
    virtual void showLeftOut(const QString& text) = 0;  // what wasn't read of the sheet whose rows are on show
};

struct ReconcileCall : Call {
    explicit ReconcileCall(Call& call)
        : Call(call),
          host(dynamic_cast<ReconcileHost&>(call.window)),
          state(host.state),
          ledger(call.grid()),
          bank(host.bankRows()) {}

    int closingRow() const;
    bool closesInDebit() const;  // else in credit
    bool mayDropMarks() const;   // of the ledger: there are none that were set since the last matching, or he agrees

    ReconcileHost& host;
    ReconcileState& state;
    GridTable &ledger, &bank;
};

// The call of the bank reconciliation's commands. It has two grids: the ledger's lines of one bank account, which are
// the window's own grid, and the lines of the bank's statement. Changes of these lines never reach the books.
#pragma once

#include "actions/Call.h"
#include "pickers/filter/FilterModel.h"
#include "toolkit/table/RamTable.h"

#include <set>

// Account and days of a statement. Without a last day the statement ends with the account's last line.
struct AccountPeriod {
    QString account, from, to;
};

struct ReconcileState {
    AccountPeriod period;
    std::pair<QString, QString> sheetDays;                     // first and last day of the bank's rows in this period
    std::vector<int> carriedLedger, carriedBank;               // ids of the rows that an earlier statement left open
    std::set<std::pair<const GridTable*, int>> matchedBefore;  // rows matched by hand in an earlier one
    QString SqlCommandFilter;                                  // SQL condition of the filter's page
    QString FillSGridSql, OrderByField;
    int LastObjectID = 0;  // if it isn't this definition's, the filter starts from its defaults
    int closingRowId = 0;  // the ledger row that holds the closing balance, wherever a click on a title has put it
    TRamTable RData;       // the ledger with subtotals
};

class ReconcileHost {
public:
    virtual ~ReconcileHost() = default;

    ReconcileState state;
    virtual GridTable& bankRows() = 0;
    virtual void showRows() = 0;  // returns when the window is closed; a window on show stays
    virtual void showFilter(const QList<FilterWords>& words) = 0;
    virtual void showOutcome(const QString& text) = 0;  // outcome of the last matching
    virtual void showLeftOut(const QString& text) = 0;  // names rows of the sheet that don't count; "" forgets them
};

struct ReconcileCall : Call {
    explicit ReconcileCall(Call& call)
        : Call(call),
          host(dynamic_cast<ReconcileHost&>(call.window)),
          state(host.state),
          ledger(call.grid()),
          bank(host.bankRows()) {}

    int closingRow() const;
    bool closesInDebit() const;  // false: in credit
    bool mayDropMarks() const;   // true: the ledger has no new marks, or the user agrees to lose them

    ReconcileHost& host;
    ReconcileState& state;
    GridTable &ledger, &bank;
};

// The call of the commands that only the tabbed list has. Its grid holds either rows like any list's, or the records
// of a statement (`records`), with the history of the current one in a second grid below (`history`).
#pragma once

#include "forms/list/ListCall.h"
#include "forms/list/tabbed/RecordGrid.h"

struct TabbedState {
    bool DSFlag = false;        // loads go into the records
    bool showsRecords = false;  // a change of tab loads the records, else plain rows
    bool descending = false;
    QString ShartWhere;  // holds on every tab

    // Cheques and petty cash
    bool ShowChk = false;  // the history is theirs, not the definition's
    int FlagKindChk = 0;   // 1: cheques received
    QString BankHistory, BankRHistory;

    int RecNoVar = 0, RecNoVarR = 0;  // rows of the two grids that a script has remembered
    int CallSave = 0;                 // the voucher that the ticked records go into; -1: the user chose none
    bool RefreshAdoV = false;         // the records are read again when the script ends
    bool walksRecords = false;        // a script runs over the ticked records; reading anew would take the ticks away
    QStringList refusedCheques;       // whose state didn't allow a step; the user is told at the end
};

class TabbedHost {
public:
    virtual ~TabbedHost() = default;

    TabbedState tabs;
    virtual RecordGrid& records() = 0;
    virtual RecordGrid& history() = 0;

    virtual bool hasTabs() const = 0;
    virtual QString& tabText() = 0;  // the statement of the tab on show

    virtual void reloadRecords() = 0;  // by SqlCommandRam; the cursor keeps its place
    virtual void reloadRows() = 0;     // SqlCommandRam again, as plain rows

    virtual void showHistoryPane() = 0;
    virtual bool hasHistoryPane() const = 0;
    virtual void useStoredHistoryColumns() = 0;
    virtual void ShowHistory() = 0;   // of the current record, read anew
    virtual void followRecord() = 0;  // ShowHistory() if the cursor has gone to another record
    virtual void showParts() = 0;     // of the current record, when it is a split cheque or petty cash

    virtual void buildOperations() = 0;
    virtual void offerOperations(const QList<int>& chequeStates) = 0;
    virtual void hideOperations() = 0;
};

struct TabbedCall : ListCall {
    explicit TabbedCall(Call& call)
        : ListCall(call),
          host(dynamic_cast<TabbedHost&>(call.window)),
          tabs(host.tabs),
          records(host.records()),
          history(host.history()) {}

    TabbedHost& host;
    TabbedState& tabs;
    RecordGrid &records, &history;
};

// Sets SqlCommandRam: the tab's statement under the standing condition and this one, in the list's order.
void BuildSqlCommandRam(const TFormInfo& form, ListState& state, const TabbedState& tabs, const QString& text,
                        const QString& condition = {});
QString orderClause(const ListState& state, const TabbedState& tabs);

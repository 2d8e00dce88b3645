// What the commands of one open data-entry window share; a tab starts with a fresh one. The window shows the texts
// below after every script. What outlives a window is in session/Session.h.
#pragma once

#include "forms/frame/RowsState.h"
#include "toolkit/table/RamTable.h"

#include <optional>

struct BalanceNote {  // "Balance of the account", "1,250,000 debit"
    QString caption, text;
    TColor color = 0;  // 0: that of other texts
};

struct EntryState : RowsState {
    // The opening
    QString NewShart;  // the first option when it holds a comma: a further condition of "FillData"
    bool IsShowModal = true, ShowModalOff = false;  // off, on: the load event keeps the window hidden
    bool IsSanadModal = false;                      // the opener shows the window himself
    bool IsClose = false, RunFromAmalkerd = false;  // closing asks nothing about unsaved rows
    bool VSaveSanad = true;                         // false: closing stops the script that opened it

    // The document
    TFormMode ResidMode = FmNewMode;
    bool CanEditForm = false, FlagRunSanad = false;  // the document was opened from a voucher line
    int SanadNum = 0, ResidNumber = 0;               // voucher and receipt on show
    bool isLookedAt = false;                         // the receipt on show was reached by turning pages
    QHash<int, QStringList> receiptAsRead;           // typedRows() of the stored receipt on show
    QStringList aboveAsRead;                         // its textsAbove()
    QString dayAsRead, readOn;                       // its date, and the working date when it was read or saved
    QStringList mayCountTwice;       // money that other papers have, too, and that the user lets count again
    int CtrlSave = 0;                // 1: the cell was left for the save
    std::optional<bool> hadChanges;  // before the field above the grid was typed into that the cursor is in
    QStringList EditArray;           // by row, as loaded: "$value$value$" of the fields that OnEdit names

    // The grid
    bool SgMainIsVisible = true;
    int ColReal = 0;               // the first screen column that can be typed in
    int CountRow = 0;              // no more rows are added; 0: no limit
    int Shomarandeh = 1;           // the next number of a tick
    bool ArrowKeyGD = false;       // no scripts of columns until the next key
    bool ValueRefused = false;     // by a guard of the running event: the cell that is being left is emptied
    bool RefreshPanel = false;     // the fields above the grid follow the current row
    bool FlagFillListBox = false;  // the cells are tiles
    bool FlagLineBefor = false;    // there is one
    QStringList SaveLineBefor;     // values of the row before, for "TekrarTarkibi"
    QList<BalanceNote> balances;   // in the tool strip, until the cursor leaves the row RowMondeh
    int RowMondeh = 0;

    QString SelectList;     // columns that the next load reads; empty: all
    QString OrderByField1;  // where it merges rows of several tables
    QString BaseExName;     // the base currency as it was loaded
};

// The work table that the data-entry windows share: rows that one of them puts aside for another.
TRamTable& entryWorkTable();

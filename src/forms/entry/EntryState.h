// What the commands of one open data-entry window share; a tab starts with a fresh one. The window shows the texts
// below after every script. What outlives a window is in session/Session.h.
#pragma once

#include "pickers/filter/FilterModel.h"
#include "toolkit/table/RamTable.h"

#include <typeindex>

struct BalanceNote {  // "Balance of the account", "1,250,000 debit"
    QString caption, text;
    TColor color = 0;  // 0: that of other texts
};

struct EntryState {
    // The opening
    int MainObjectID = 0;
    QString AnalyzeTable;  // the ending that the definition's table got
    QString NewShart;      // the first option when it holds a comma: a further condition of "FillData"
    bool IsShowModal = true, ShowModalOff = false;  // off, on: the load event keeps the window hidden
    bool IsSanadModal = false;                      // whoever opens it shows it himself
    bool IsClose = false, RunFromAmalkerd = false;  // it closes without asking about unsaved rows
    bool VSaveSanad = true;                         // false: closing stops the script that opened it

    // The document
    TFormMode ResidMode = FmNewMode;
    bool CanEditForm = false, FlagRunSanad = false;  // it was opened from a voucher line
    int SanadNum = 0, ResidNumber = 0;               // voucher and receipt on show
    int CtrlSave = 0;                                // 1: the cell was left for the save
    QStringList EditArray;     // by row, as loaded: "$value$value$" of the fields that OnEdit names
    bool FlagCtrlNet = false;  // it holds a place in the queue of those who save

    // The grid
    bool SgMainIsVisible = true;
    int ColReal = 0;               // the first screen column that can be typed in
    int CountRow = 0;              // no more rows are added; 0: no limit
    int StartLine = 0;             // rows before the first loaded one
    int Shomarandeh = 1;           // the next number of a tick
    bool ArrowKeyGD = false;       // no scripts of columns until the next key
    bool ValueRefused = false;     // by a guard of the running event: the cell that is being left is emptied
    bool RefreshPanel = false;     // the fields above the grid follow the current row
    bool FlagFillListBox = false;  // the cells are tiles
    bool FlagSorting = false;      // a click on a title has sorted: the order is stored with the window
    int LastOrder = 0;             // 1: a click on LastOrderField's title turns the order round
    QString LastOrderField;
    bool FlagLineBefor = false;  // there is one
    QStringList SaveLineBefor;   // values of the row before, for "TekrarTarkibi"

    // How the next load builds its statement
    QString Command;                              // condition of the definition
    QString SqlCommandFilter, SqlCommandFilterP;  // of the filter; of its advanced rules
    QString SqlCommandRam;                        // the last statement
    QString SelectList;                           // columns to read; empty: all
    QString OrderByField, OrderByField1;          // the second one where rows of several tables are merged
    bool FillGridFlag = false;                    // the state of cheques is listed
    bool RDataBreak = false;                      // loads go into the work table
    int LastObjectID = 0;  // another one than the definition's: the filter starts from its defaults

    // The row that sums up what lies before the filter's period. 1: the next load has one, in the base currency, in the
    // filter's, one for each currency
    int Flag2Here = 0, Flag2HereAfg = 0, Flag2HereAfg2 = 0;
    QString BedField2H, BesField2H;             // columns that take debit and credit
    QString SharhField, SharhValue, DateField;  // the column of its note, the note, the column of its date
    QString MaxBed, MaxBes;                     // debit and credit, as the last load found them

    // Round the grid
    QString FirstCaption, LblLogo, TitleReport;  // the definition's title, the one on show, the one to print
    QString LblTed, StatusText;                  // in the tool strip and the status strip
    std::optional<TColor> HeaderColor;
    QList<BalanceNote> balances;  // in the tool strip, until the cursor leaves the row RowMondeh
    int RowMondeh = 0;
    QList<FilterWords> titleValues;    // the filter
    QList<FilterWords> stamps;         // time and user
    QList<FilterWords> subjectTitles;  // of the account SubjectCode: accountTitles() of forms/frame/FormTitles.h
    QString SubjectCode;
    bool ShowDetail = false, SubjectTitleView = true, ShowSubjectTitles = false;
    bool ShowImageInForm = false, PrintSettingsChanged = false;

    // Kept between the steps of a computation
    int ChangeTarikh = 1;  // which calendar the next change of dates leads to
    QString BaseExName;    // the base currency as it was loaded

    // What only one family needs, in a struct of its own: state.own<MessageRun>(). It ends when the window closes.
    template <class Part>
    Part& own() {
        std::shared_ptr<void>& part = ownParts[typeid(Part)];
        if (!part) part = std::make_shared<Part>();
        return *static_cast<Part*>(part.get());
    }
    std::map<std::type_index, std::shared_ptr<void>> ownParts;
};

// The work table that the data-entry windows share: rows that one of them puts aside for another.
TRamTable& entryWorkTable();

// What the commands of a list and those of a data-entry window set alike: how the next load builds its statement, the
// order of the rows, and what stands above them. The window shows the texts after every script.
#pragma once

#include "actions/engines/accounts/LastMovements.h"
#include "actions/engines/loading/BroughtForward.h"
#include "pickers/filter/FilterModel.h"

struct RowsState : BroughtForward {
    // How the next load builds its statement
    QString AnalyzeTable;       // the ending that the definition's table got
    QString SqlCommandFilter;   // of the filter, narrowed by the script
    QString SqlCommandFilterP;  // of the advanced filter
    QString OrderByField;       // with "," between several
    bool RDataBreak = false;    // a list works in its grid; data entry loads into the work table
    bool FillGridFlag = false;  // cheques, a row each, by their last movement
    ChequeChoice cheques;       // of those

    // Results of the last load
    QString SqlCommandRam;  // its statement
    int StartLine = 0;      // rows before the first loaded one
    int LastObjectID = 0;   // another one than the definition's: the filter starts from its defaults

    // The grid
    int LastOrder = 0;  // 1: a click on LastOrderField's title turns the order round
    QString LastOrderField;
    bool FlagSorting = false;  // a click on a title has sorted: the order is stored with the window

    // Round the grid
    QString FirstCaption, LblLogo, TitleReport;  // the definition's title, the one on show, the one to print
    QString LblTed, StatusText;                  // in the tool strip and the status strip
    std::optional<TColor> HeaderColor;
    QList<FilterWords> titleValues;    // the filter, and what scripts add to it
    QList<FilterWords> stamps;         // time and user
    QList<FilterWords> subjectTitles;  // details of the account, if all rows belong to a single one
    QString SubjectCode;
    bool ShowDetail = false, SubjectTitleView = true, ShowSubjectTitles = false;
    bool ShowImageInForm = false, PrintSettingsChanged = false;
};

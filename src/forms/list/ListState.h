// What the commands of one open list share. A list computes in the memory table `RData` and shows its rows afterwards,
// or, while `RDataBreak` is on, works in the grid itself. The window shows the texts below after every script.
#pragma once

#include "actions/engines/loading/PagedRun.h"
#include "pickers/filter/FilterGrid.h"
#include "pickers/filter/FilterModel.h"
#include "session/Session.h"
#include "toolkit/table/RamTable.h"

// Marks in the columns "Tag" and "NotSum", and the colour of rows that the footer leaves out.
inline constexpr QStringView broughtForwardTag = u"9999", notSummedMark = u"1";
inline constexpr TColor notSummedColor = 0xF5D7CB, plainRowColor = 0xFFFFFF;
inline constexpr int sortingOff = 957;

// The row that sums up what lies before the filter's period; the next load writes it.
struct BroughtForward {
    int Flag2Here = 0;                           // 0 none, 1 debit and credit, 2 goods in less goods out
    int Flag2HereAfg = 0;                        // 1: only the currency that the filter names
    QString BedField2H, BesField2H, BedField3H;  // are summed
    QString TedField2H, FiField2H, TedField3H;   // take the three differences of goods
    QString SharhField, SharhValue, DateField;   // the column of its note, the note, the column of its date
    QString SelectThen1, SelectThen2;            // conditions of incoming and outgoing rows
    QString MaxBed, MaxBed2, MaxBes;             // what the last load found
};

// What the rows on show were loaded with, and are loaded again with: the steps since may have changed the filter's
// answer, and a window that was opened from them the variables.
struct LoadedPage {
    FilterPage page;
    FilterAnswer filter;
    TDualList variables;
};

struct ListState : BroughtForward {
    TRamTable RData, RDataTmp1;  // the second one keeps rows that a script puts aside
    bool RDataBreak = false;

    // How the next load builds its statement
    bool FlagTaraz = false, FlagPost = false, FlagTHC = false;  // sums by keys, measuring posts, meter readings
    bool FlagRara = false, FlagChartRara = false;               // it is only built; its records are for a chart
    bool FillGridFlag = false, FillGridPChk = false;            // the state of cheques is listed; of issued ones
    bool RamDataFlag = true;                                    // false: the memory table stays as it is
    QString Command;                                            // of the definition; "1=1" is none
    QString SqlCommand2;                                        // the page's condition as the filter gave it
    QString SqlCommandFilter;                                   // the same, narrowed by the script
    QString ownCondition;                                       // with which a loading step narrowed it
    QString SqlCommandFilterP;                                  // of the advanced filter
    QString FillSGridSql, OrderByField;                         // columns to read, and their order
    QString ShartTaraz, THCList;               // what FlagTaraz sums by; "Bazrasi": inspections instead of readings
    QString SqlAx, SqlAxLast, SqlAxLastField;  // the state of cheques to list, and where they must be

    // What the last load left
    QString SqlCommandRam, SqlRara;  // its statement; that which was only built
    TZyQuery QryShowData;            // the records of a chart
    int StartLine = 0;               // rows before the first loaded one
    int LastObjectID = 0;            // another one than the definition's: the filter starts from its defaults
    bool TableIsEmpty = false;
    bool filterCancelled = false;

    // Rows of an earlier day
    bool appendsRows = false;     // the next load adds to those in the memory table
    bool writesDayCache = false;  // when the list closes
    QString SpeedCacheDay;        // on show

    // The opening, and the run of a report
    QString AnalyzeTable;          // the ending that the definition's table got
    bool ShowFormAnalyze = false;  // an empty list is shown, too
    bool ShowAlert = true;
    int PageMoror = 0;  // behind this page: 0 the next, 1 and -1 round and round, -2 no more
    bool PageWasEmpty = false;
    int Output = 0;  // chosen in the filter: 0 screen, 1 print preview, 2 printer
    bool loadsPage = false;
    std::optional<LoadedPage> loadedPage;  // none: a command of its own has filled or rearranged the list since

    // The grid
    int RowEdit = 0, SelRow = 1;  // rows to go back to: after an empty grid, and at the opening
    int CountGrid = 0;            // the first row behind those that MoveToGrid has shown
    int NoSorting = 0;            // sortingOff: a click on a title doesn't sort
    int LastOrder = 0;            // 1: sorted upwards by LastOrderField
    QString LastOrderField;
    TFrmFilterGrid rowFilter;  // hides rows; the window applies it again after every script
    bool FlagSorting = false;  // a click on a title has sorted: the order is stored with the window
    bool SetDateNewYear = false;
    QString NewYearDateTitle;  // while SetDateNewYear is on, dates are left out up to the column with this title

    // Round the grid
    QString FirstCaption, LblLogo, TitleReport;  // the definition's title, the one on show, the one to print
    QString LblTed, LblMondeh;                   // in the tool strip: behind the title's "#", and a sum
    QString StatusText;
    std::optional<TColor> HeaderColor;
    QList<FilterWords> titleValues;    // the filter, and what scripts add to it
    QList<FilterWords> stamps;         // time and user
    QList<FilterWords> subjectTitles;  // of the one account that all rows belong to
    QString SubjectCode;
    bool ShowDetail = false, SubjectTitleView = true, ShowSubjectTitles = false;
    bool ShowImageInForm = false, UpdateTop = true;
    bool PrintSettingsChanged = false;

    // Kept between the steps of a computation
    QStringList LevelNumber;  // the codes that MoveLevel came through
    int LevelNumberIndex = 1;
    int ChangeTarikh = 1;                   // which calendar the next change of dates leads to
    QString MathQry = QStringLiteral("0");  // "1": readings also in percent of RaraPostTavan
    double RaraPostTavan = 0;               // a station's rated power
    QString MonthSelect, DaySelect;         // chosen by SetMonth and SetDay
};

// State that the commands of an open list share. A list computes in the memory table `RData` and shows its rows
// afterwards; while `RDataBreak` is on, it works in the grid itself. The window shows the texts below behind each
// script.
#pragma once

#include "actions/engines/loading/PagedRun.h"
#include "forms/frame/RowsState.h"
#include "pickers/filter/FilterGrid.h"
#include "session/Session.h"
#include "toolkit/table/RamTable.h"

// The mark in the column "NotSum", and the colour of rows that the footer leaves out.
inline constexpr QStringView notSummedMark = u"1";
inline constexpr TColor notSummedColor = 0xF5D7CB, plainRowColor = 0xFFFFFF;
inline constexpr int sortingOff = 957;

// What the rows on show were loaded with, and are loaded again with: the steps since may have changed the filter's
// answer, and a window that was opened from them the variables.
struct LoadedPage {
    FilterPage page;
    FilterAnswer filter;
    TDualList variables;
};

struct ListState : RowsState {
    TRamTable RData, RDataTmp1;  // the second one keeps rows that a script puts aside

    // How the next load builds its statement
    bool FlagTaraz = false, FlagPost = false, FlagTHC = false;  // sums by keys, measuring posts, meter readings
    bool FlagChartRara = false;                                 // the next load's records are for a chart
    bool RamDataFlag = true;                                    // false: the memory table stays as it is
    QString SqlCommand2;                                        // the page's condition as the filter gave it
    QString ownCondition;                                       // with which a loading step narrowed it
    QString FillSGridSql;                                       // columns to read; empty: all
    QString ShartTaraz, THCList;  // what FlagTaraz sums by; "Bazrasi": inspections instead of readings

    // What the last load left
    TZyQuery QryShowData;  // the records of a chart
    bool TableIsEmpty = false;
    bool filterCancelled = false;

    // Rows of an earlier day
    bool appendsRows = false;     // the next load adds to those in the memory table
    bool writesDayCache = false;  // when the list closes
    QString SpeedCacheDay;        // on show

    // The opening, and the run of a report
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
    TFrmFilterGrid rowFilter;     // hides rows; the window applies it again after every script
    bool SetDateNewYear = false;
    QString NewYearDateTitle;  // while SetDateNewYear is on, dates are left out up to the column with this title
    QString LblMondeh;         // beside LblTed: a sum
    bool UpdateTop = true;     // the fields above the grid follow the current row

    // Kept between the steps of a computation
    QStringList LevelNumber;  // the codes that MoveLevel came through
    int LevelNumberIndex = 1;
    QString MathQry = QStringLiteral("0");  // "1": readings also in percent of RaraPostTavan
    double RaraPostTavan = 0;               // a station's rated power
    QString MonthSelect, DaySelect;         // chosen by SetMonth and SetDay
};

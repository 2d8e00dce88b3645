// What the commands of one open list share. A list computes in the memory table `RData` and shows its rows afterwards,
// or, while `RDataBreak` is on, works in the grid itself. The window shows the texts below after every script.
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

// What the rows on show were loaded with, and are loaded again with: a window that was opened from them may have
// left another filter and other variables.
struct LoadedPage {
    FilterPage page;
    FilterState filter;
    TDualList variables;
};

struct ListState : RowsState {
    TRamTable RData, RDataTmp1;

    // How the next load builds its statement
    bool FlagTaraz = false, FlagPost = false, FlagTHC = false, FlagChartRara = false;
    bool RamDataFlag = true;
    QString SqlCommand2;   // the page's condition as the filter gave it
    QString ownCondition;  // with which a loading step narrowed it
    QString FillSGridSql, ShartTaraz, THCList;

    // What the last load left
    TZyQuery QryShowData;  // the records of a chart
    bool TableIsEmpty = false;

    // The opening, and the run of a report
    bool ShowFormAnalyze = false;  // an empty list is shown, too
    bool ShowAlert = true;
    int PageMoror = 0;  // behind this page: 0 the next, 1 and -1 round and round, -2 no more
    bool PageWasEmpty = false;
    int Output = 0;  // chosen in the filter: 0 screen, 1 print preview, 2 printer
    bool loadsPage = false;
    std::optional<LoadedPage> loadedPage;  // none: a command of its own has filled or rearranged the list since

    // The grid
    int CountGrid = 0;
    int NoSorting = 0;         // sortingOff: a click on a title doesn't sort
    TFrmFilterGrid rowFilter;  // hides rows; the window applies it again after every script
    bool SetDateNewYear = false;
    QString NewYearDateTitle;  // while SetDateNewYear is on, dates are left out up to the column with this title
    QString LblMondeh;         // beside LblTed
    bool UpdateTop = true;     // the fields above the grid follow the current row

    // Kept between the steps of a computation
    QStringList LevelNumber;
    int LevelNumberIndex = 1;
    QString MathQry = QStringLiteral("0"), DaySelect;
    double RaraPostTavan = 0;
};

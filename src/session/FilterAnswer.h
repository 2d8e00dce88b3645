// The user's answers to a window's filter, with what the window's scripts have changed in them since. Each window has
// its own (TFormInfo::filter); FormFrame::openedFrom() takes over what a window may see of its opener's answers.
#pragma once

#include <QList>
#include <QStringList>

struct FilterWords {  // one filled field, or one end of a range
    QString caption;
    QString fieldName;  // "AASFr" or "AASTo" stands before the ends of a range
    QString text;
};

// Dates and codes are empty where the filter has no such field, or nothing was entered.
struct FilterAnswer {
    // The period
    QString FilterDate1, FilterDate2;  // of a report of two dates; scripts name them "[DateFrom]" and "[DateTo]"
    QString FilterDateFrom, FilterDateTo;
    QString FilterStartDate, FilterUpperDate;  // for the row brought forward; for titles

    // Conditions; "1=1" is none
    QString PageSqlCommand;                             // of the page that is loaded
    QString FilterBeforeCondition, FilterSumCondition;  // records before the period; all filled fields together
    QString MasterFilterText, SubjectCommand;           // fields that give pages; fields that name accounts
    QStringList FilterPageConditions;                   // condition of each page, beside FilterBeforeCondition

    // Single values
    QString FilterStoreCode, FilterExchangeName, SubjectLimit;
    QString FilterCheckedCodes;  // quoted codes of the ticked rows, with ";" between them
    QString FilterLastValue;     // of the field that is no condition
    double ChartStep = 0;
    bool FilterHideZeroBalance = false, NoBroughtForward = false;

    // For titles and pages
    QList<FilterWords> words;
    QString MasterSqlFiled, MasterSqlNFiled;   // the page key and its name
    QStringList MasterSqlCode, MasterSqlName;  // one a page
    int RdbOptions = 0;                        // 0 on the screen, 1 print preview, 2 straight to the printer
};

inline const FilterAnswer noFilter;  // of what no window opens or asks

// What a window's filter was answered, and what the window's scripts have made of it since. It is the window's own
// (TFormInfo::filter); of another window's it only sees what FormFrame::openedFrom() takes over.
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
    QString FilterBeforeCondition, FilterSumCondition;  // of what lies before the period; of all filled fields
    QString MasterFilterText, SubjectCommand;           // of the fields that give pages; of those that name accounts
    QStringList FilterPageConditions;                   // what each page adds to FilterBeforeCondition

    // Single values
    QString FilterStoreCode, FilterExchangeName, SubjectLimit;
    QString FilterCheckedCodes;  // ticked ones, quoted, with ";" between them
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

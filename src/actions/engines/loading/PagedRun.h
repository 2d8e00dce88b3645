// A run by the filter, as lists, data-entry windows and the reconciliation have it. The filter answers one condition a
// page:
//
//     ...                         once
//     ShowFilter=
//     Select= or Selected=        once; each of the three may be missing, the first two narrow every page
//     Where=
//     Path=                       any number; passed over
//     ...                         once for each page
#pragma once

#include "actions/Call.h"
#include "actions/Script.h"
#include "pickers/filter/FilterModel.h"

struct FilterPage {
    QString condition;  // the filter's own, narrowed
    QList<FilterWords> titleValues;
    int output = 0;  // 0 on the screen, 1 print preview, 2 straight to the printer
    Steps steps;     // the lines that have run already are empty ones, so that an error names the right one
};

enum class PageTurn { Onward, NextOrFirst, PreviousOrLast, End };  // Onward ends behind the last page

struct PagedRunRule {
    const ScriptPolicy& firstLines;  // a stop in them ends the run
    // Select opens its picker when the filter named SubjectCode, SubjectFreeCode, SLevel, or:
    bool picksForAnyLevel = false;
    bool picksForSecondDetail = false;
    bool takesPickersAnswer = false;  // of any picker; else only the condition of ticked rows narrows
    std::function<QString(const QString&)> readWhere = {};  // where the line is more than a condition with tokens
    std::function<PageTurn(const FilterPage&)> runPage;
};

// The lines are the call's first parameter. Each page starts from the filter's answer as it was given, with the page's
// own conditions, whatever the lines of an earlier one made of it. False: a line stopped the run, or the filter was
// cancelled.
bool runPages(Call& call, const PagedRunRule& rule);

// For the commands "ShowFilter", whose parameter is "[fixed condition][, offers the balance ticks][, None]". Nothing:
// the user cancelled.
std::optional<QStringList> askPages(const Call& call, GridTable& fields, const QString& caption, bool fromDefaults);
inline const QStringList cancelledPages{QStringLiteral("1=2")};  // as scripts read it: no row meets this condition
QString pageLines(const QStringList& pages);                     // the command's result

void forgetPendingLoad();  // the key and condition that were left for "LoadData"

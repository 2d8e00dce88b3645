// The run of a report and its filter, for the kinds of list that add steps of their own round them.
#pragma once

#include "forms/list/ListCall.h"

struct ReportRule {
    QString* keepsWhere = nullptr;    // takes the step "Where", which is then a condition and nothing else
    bool takesPickersAnswer = false;  // at the step "Select"; else only ticked rows narrow the pages
};
void runReport(ListCall& call, const ReportRule& rule);
void askFilter(ListCall& call);

// For every command that opens a window from the list: where documents or vouchers were changed in there, or in any
// window above it, the rows on show are loaded again by the answers that they were loaded with.
void openFromList(ListCall& call, const std::function<void()>& open);

// For what goes out by the ticked rows: others have worked since the list was loaded.
void renewRows(ListCall& call);

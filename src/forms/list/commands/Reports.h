// The run of a report and its filter, for the kinds of list that add steps of their own round them.
#pragma once

#include "forms/list/ListCall.h"

struct ReportRule {
    QString* keepsWhere = nullptr;    // takes the step "Where", which is then a condition and nothing else
    bool takesPickersAnswer = false;  // at the step "Select"; else only ticked rows narrow the pages
};
void runReport(ListCall& call, const ReportRule& rule);
void askFilter(ListCall& call);

// After a document or voucher was changed from the list: the rows on show, by the answers that they were loaded with.
void loadAgain(ListCall& call);
// The same once `open` has returned, if that was done from a list which it opened.
void openFromList(ListCall& call, const std::function<void()>& open);

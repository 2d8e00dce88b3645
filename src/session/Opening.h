// What the caller of ShowObject tells the window that opens, beside the two options that stored definitions name.
#pragma once

#include "session/FilterAnswer.h"

#include <utility>

struct OpenedFor {
    QString ChartKeyList;            // the rows of a chart, with "," between them
    QString ShowObjectMode;          // "MoveAsnad": an empty list says nothing
    bool FactorFNormalFlag = false;  // a document window stays on top of the others

    // A picker that finds a code, for a text that was typed (its first option), among the rows of a condition
    bool SubjectSearchActive = false, SearchTextGiven = false;
    QString SearchCondition;
};

struct Opening : OpenedFor {
    Opening(const FilterAnswer& filter = noFilter, OpenedFor purpose = {})  // most callers have only the filter
        : OpenedFor(std::move(purpose)), openers(filter) {}

    const FilterAnswer& openers;  // the filter of the window whose script opens it
};

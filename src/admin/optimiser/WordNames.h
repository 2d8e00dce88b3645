// Words by which the optimiser finds the definitions that another definition names: every word of its events may be a
// name.
#pragma once

#include "toolkit/query/DualList.h"

#include <QStringList>

#include <vector>

struct FoundWord {
    QString word;
    QString place;  // "SaleInvoice-OnExitP1"
};

// A word ends at , # = - ; and at a line's end. Only Latin letters, digits and _ are collected: "a.b c" is "abc".
QStringList wordsOf(const QString& text);
std::vector<FoundWord> wordsOfEvents(const TDualList& object, const std::vector<TDualList>& fields,
                                     const std::vector<TDualList>& menus);

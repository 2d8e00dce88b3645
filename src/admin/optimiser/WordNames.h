// Words in a definition's events. Each may be the name of another definition, which the optimiser then keeps.
#pragma once

#include "toolkit/query/DualList.h"

#include <QStringList>

#include <vector>

struct FoundWord {
    QString word;
    QString place;  // definition and column that hold the word: "SaleInvoice-OnExitP1"
};

// Words of a text, which end at , # = - ; and at a line's end. All but Latin letters, digits and _ is dropped from a
// word: "a.b c" is "abc".
QStringList wordsOf(const QString& text);
std::vector<FoundWord> wordsOfEvents(const TDualList& object, const std::vector<TDualList>& fields,
                                     const std::vector<TDualList>& menus);

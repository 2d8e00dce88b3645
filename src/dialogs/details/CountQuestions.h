// What only the person who counted knows: of which goods the books lag behind the shelf, or the count behind the books.
#pragma once

#include "toolkit/values/Amount.h"

#include <QString>

#include <functional>
#include <optional>
#include <vector>

struct CountQuestion {
    QString item, name;
    Amount unbilled;                             // came (+) or left (-) and has no invoice yet
    Amount moved;                                // came or left in the books since the sheet was made
    Amount unbilledMoved;                        // came or left since then without an invoice
    bool billedLater = true, movedAfter = true;  // the user's answers

    // Each question's quantity depends on the other question's answer.
    Amount unbilledWhenCounted() const { return movedAfter ? unbilled - unbilledMoved : unbilled; }
    Amount movedInAll() const { return billedLater ? moved + unbilledMoved : moved; }
    bool isOpen() const { return !unbilledWhenCounted().isZero() || !movedInAll().isZero(); }
};

// Asks about all rows whose goods have moved, in a single window. False: the user went back to the sheet.
bool askCountQuestions(std::vector<CountQuestion>& rows);

// Answers each question with yes or no in the user's place, or nothing for the window. Empty, unless a test sets it.
std::function<std::optional<bool>()>& countQuestionsAnswer();

// Saving, deleting and cancelling a document change what is stored in one transaction. What the books answer is the
// same for all, and so is what the user reads: anything but "done" has left them as they were, and he is asked outside
// of it.
#pragma once

#include "forms/document/DocumentCall.h"

#include <functional>
#include <optional>

enum class Outcome {
    Done,
    GivenUp,  // the user knows why
    // refused
    FinalToSave,
    FinalToDelete,
    FinalToCancel,
    FinalVoucher,
    StandsElsewhere,  // in another document, as a row that may stand in one only
    OtherInBooks,     // a cheque that it moves: with another amount, due date or account
    Continued,        // by another document: that row must stay
    // the user decides, and the change is repeated
    ReplacesChanges,  // of others since this window read it
    DropsChanges,
    DeletedElsewhere,
    NumberTaken,
    BeyondRest,    // more of an order or note than other documents have left
    NotInBooks,    // a cheque that it moves
    Counted,       // goods of a note (FollowingCounts)
    CountedLater,  // goods that it moves in the books
    ShortOfStock
};

struct ChangeAnswer {
    Outcome outcome = Outcome::Done;
    QStringList about = {};       // rows, a number, stocks or days: the text names them
    QString lastEdit = {};        // of a document that isn't as this window knows it
    QStringList usuallyYes = {};  // of what it is about

    bool isDone() const { return outcome == Outcome::Done; }
    bool isQuestion() const { return outcome >= Outcome::ReplacesChanges; }
};

// What the user has answered since the first attempt.
struct GivenAnswers {
    std::optional<QString> unchangedCounts = {};
    bool goesBeyondRest = false;
    QStringList unknownCheques = {};  // are booked all the same
};

// Tries until it is done or the user knows why it can't be; then the script has ended, too.
using ChangeAttempt = std::function<ChangeAnswer(const GivenAnswers&)>;
Outcome changeDocument(DocumentCall& call, const ChangeAttempt& attempt);

// Whether the view holds rows of the document on show, which must stay; the column names them.
ChangeAnswer continuedIn(const DocumentCall& call, const QString& view, const QString& column);
void refuseChange(const Call& call, const ChangeAnswer& answer);  // unless it is done

// Changes of a stored document: saving, deleting, cancelling. Each is one transaction. All share the answers of the
// books and the user's messages. Any answer but "done" has left the books unchanged, and the user is asked outside the
// transaction.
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
    NotInBooks,    // the books don't know a cheque that the document moves
    Counted,       // goods of a note were counted (FollowingCounts)
    CountedLater,  // goods that the document moves in the books were counted later
    ShortOfStock
};

struct ChangeAnswer {
    Outcome outcome = Outcome::Done;
    QStringList about = {};       // rows, a number, stocks or days: the text names them
    QString lastEdit = {};        // last save of a document that was changed elsewhere
    QStringList usuallyYes = {};  // items of `about` whose question proposes Yes

    bool isDone() const { return outcome == Outcome::Done; }
    bool isQuestion() const { return outcome >= Outcome::ReplacesChanges; }
};

// What the user has answered since the first attempt.
struct GivenAnswers {
    std::optional<QString> unchangedCounts = {};
    bool goesBeyondRest = false;
    QStringList unknownCheques = {};  // cheques to book though the books don't know them
};

// Tries until it is done or the user knows why it can't be; then the script has ended, too.
using ChangeAttempt = std::function<ChangeAnswer(const GivenAnswers&)>;
Outcome changeDocument(DocumentCall& call, const ChangeAttempt& attempt);

// Whether the view holds rows of the document on show, which must stay; the column names them.
ChangeAnswer continuedIn(const DocumentCall& call, const QString& view, const QString& column);
void refuseChange(const Call& call, const ChangeAnswer& answer);  // unless it is done

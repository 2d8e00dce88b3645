// Changes of a stored document: saving, deleting, cancelling. Each is one transaction. All share the answers of the
// books and the messages to the user. After any answer but Done the books are unchanged, and the user is asked outside
// the transaction.
#pragma once

#include "forms/document/DocumentCall.h"

#include <functional>
#include <optional>

enum class Outcome {
    Done,
    GivenUp,  // the change wasn't made, and the user knows why
    // the change is refused
    FinalToSave,
    FinalToDelete,
    FinalToCancel,
    FinalVoucher,
    StandsElsewhere,  // another document has a row that may stand in one document only
    OtherInBooks,     // the books have a moved cheque with another amount, due date or account
    Continued,        // another document continues a row, which therefore must stay
    // the user is asked, and the change is repeated with his answer
    ReplacesChanges,  // others have changed the document since this window read it
    DropsChanges,
    DeletedElsewhere,
    NumberTaken,
    BeyondRest,    // the document takes more of an order or note than others have left
    NotInBooks,    // the books don't know a cheque that the document moves
    Counted,       // goods of a note were counted (FollowingCounts)
    CountedLater,  // goods that the document moves in the books were counted later
    ShortOfStock
};

struct ChangeAnswer {
    Outcome outcome = Outcome::Done;
    QStringList about = {};       // rows, number, stocks or days that the message names
    QString lastEdit = {};        // last save of a document that was changed elsewhere
    QStringList usuallyYes = {};  // items of `about` for which Enter answers "Yes"

    bool isDone() const { return outcome == Outcome::Done; }
    bool isQuestion() const { return outcome >= Outcome::ReplacesChanges; }
};

// The user's answers since the first attempt to change a document.
struct GivenAnswers {
    std::optional<QString> unchangedCounts = {};
    bool goesBeyondRest = false;
    QStringList unknownCheques = {};  // cheques to book though the books don't know them
};

// Tries a change until it is done, or the user knows why it can't be done. In the second case the script has ended,
// too.
using ChangeAttempt = std::function<ChangeAnswer(const GivenAnswers&)>;
Outcome changeDocument(DocumentCall& call, const ChangeAttempt& attempt);

// Whether `view` has rows of the document on show that forbid a change. `column` names such a row to the user.
ChangeAnswer continuedIn(const DocumentCall& call, const QString& view, const QString& column);
// Tells why a change wasn't made, and stops the script.
void refuseChange(const Call& call, const ChangeAnswer& answer);

// Refusals and questions when a document is saved, deleted or cancelled. The change is one transaction. If that ends
// with any answer but Done, the books are as before: the user is told or asked, and the change may be tried again.
#pragma once

#include "forms/document/DocumentCall.h"

#include <functional>
#include <optional>

enum class Outcome {
    Done,
    GivenUp,  // the change wasn't made, and the user knows why
    // Refusals:
    FinalToSave,
    FinalToDelete,
    FinalToCancel,
    ClosedVoucher,    // `about` says why
    StandsElsewhere,  // what this one takes, such as a cheque, stands in another document or here twice
    OtherInBooks,     // a cheque has another amount, due date or account in the books
    Continued,        // a row must stay, since another document continues it, as a return does
    BeyondStock,      // goods would be missing, and the options forbid that
    // Questions. After the user's answer, the change may be tried again:
    ReplacesChanges,  // the document was changed elsewhere since this window read it
    DropsChanges,
    DeletedElsewhere,
    Cancelled,  // by this window, which still shows the rows
    NumberTaken,
    BeyondRest,    // a corrected document takes what others have taken of an order or note
    NotInBooks,    // the document moves a cheque that the books don't know
    Counted,       // goods of a note were counted before it was changed (FollowingCounts.h)
    CountedLater,  // goods of a paper that isn't a note have a later count (FollowingCounts.h)
    ShortOfStock
};

struct ChangeAnswer {
    Outcome outcome = Outcome::Done;
    QStringList about = {};       // what the message names, such as rows, stocks or days
    QString lastEdit = {};        // stamp of the stored state that would get lost (lastEditOf)
    QStringList usuallyYes = {};  // items of `about` for which Enter answers "Yes"

    bool isDone() const { return outcome == Outcome::Done; }
    bool isQuestion() const { return outcome >= Outcome::ReplacesChanges; }
};

// The user's answers that hold for this change alone.
struct GivenAnswers {
    std::optional<QString> unchangedCounts = {};
    bool goesBeyondRest = false;
    // numbers of cheques that the user agreed to book though the books don't know them
    QStringList unknownCheques = {};
};

// One attempt to change the document, with the user's answers to the attempts before.
using ChangeAttempt = std::function<ChangeAnswer(const GivenAnswers&)>;
// Repeats the attempt with the user's answers until the change is made or given up. If it is given up, the script ends,
// too.
Outcome changeDocument(DocumentCall& call, const ChangeAttempt& attempt);

// Whether the document on show has rows in `view`, which forbid the change. `column` names such a row to the user.
ChangeAnswer continuedIn(const DocumentCall& call, const QString& view, const QString& column);
// Ends the script after a refusal, and says why. GivenUp only ends it; Done does neither.
void refuseChange(const Call& call, const ChangeAnswer& answer);

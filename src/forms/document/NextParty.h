// Whether the user corrects the stored paper on show, or has begun the next one over it.
//
// Clerks who type from a pile of papers look neither at the cursor nor at questions. So a party that is typed right
// after a save begins the next paper at once. If that paper is saved without rows, the party may have been a
// correction. An account's code may also begin the next paper when it is typed into a cell where no account can stand,
// even if the stored paper was only opened.
//
// Other changes are judged before the save. Another party together with another date or other rows probably means the
// next paper. So does a date after the day on which the paper was written, as when last month's rent is opened and gets
// this month's date.
#pragma once

#include "forms/document/DocumentCall.h"

enum class Meant {
    ThisPaper,
    EitherPaper,  // the user is asked, and Enter answers "No"
    NextPaper,    // the user is asked, and Enter answers "Yes"
    NextAtOnce    // the next paper begins without a question
};
Meant meantByChanges(const DocumentCall& call);  // what the unsaved changes in the stored paper mean
// Whether the user enters the last payment of a stored bill. A date that he changes along with it is mostly the bill's
// closing date.
bool closesBill(const DocumentCall& call);
// Whether nothing of the stored bill is open any more. Also false if its rows have changed, and for bills that the
// books don't follow, such as a walk-in customer's.
bool isClosed(const DocumentCall& call);
// What the user means by a text that he types or picks in this cell or field.
Meant meantByTyping(const DocumentCall& call, const TZyColumn& column, const QString& typed);

// Header fields that tell a paper from the next one: its party, or in a form without one all required codes, such as
// the stores that goods leave and reach.
QList<const TZyColumn*> partyFields(const TFormInfo& form);
bool hasParty(const TFormInfo& form);  // the form's papers have an account as their party
// Name of the account, member, item or store with this code; the code if it has no name.
QString nameOfCode(const TZyColumn& field, const QString& code);
// The first of partyFields() whose stored code was replaced or cleared; null: none.
const TZyColumn* changedParty(const DocumentCall& call);
QString changedDay(const DocumentCall& call);  // the paper's date if the user has changed it; "": he hasn't

bool canBeginPaper(const DocumentCall& call);  // the user may add papers, and has the form's key Ctrl+N

// Whether typing may begin the next paper: the one on show is stored, the user hasn't said that he corrects it, and the
// form can begin another.
bool mayBeFollowed(const TFormInfo& form, const Typist& typist);

// Whether the next paper begins. If `meant` leaves a doubt, the user is asked whether `begunWith` begins it. After a
// "No", which means a correction, he isn't asked again before the next save.
bool isNextPaper(const DocumentCall& call, Meant meant, const QString& begunWith);

// Name of the account whose code was typed where it can't stand, by a clerk who has probably gone on to the next party
// without noticing that this paper wasn't saved. "": none.
QString nextPartyIn(const DocumentCall& call, const TZyColumn& column);

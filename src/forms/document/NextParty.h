// Whether the user corrects the stored paper on show, or has begun the next one over it. Another party with another
// date or other rows means the next paper. So does a date that was in the future when the stored paper was written:
// last month's rent that is opened and gets this month's date becomes a second rent.
//
// Clerks who type from a pile of papers look neither at the cursor nor at questions. So a party typed right after a
// save begins the next paper at once; if that paper is saved without rows, the party was a correction. An account's
// code begins the next paper from cells where no account can stand, too, even if the stored paper was only opened.
// Goods scanned after a save belong to the next customer (goods/Scan.cpp).
#pragma once

#include "forms/document/DocumentCall.h"

enum class Meant {
    ThisPaper,
    EitherPaper,  // the user is asked, and Enter answers "No"
    NextPaper,    // the user is asked, and Enter answers "Yes"
    NextAtOnce    // the next paper begins without a question
};
Meant meantByChanges(const DocumentCall& call);  // what the changes in a stored paper mean, when it is saved
bool closesBill(const DocumentCall& call);       // a date that is typed with the bill's last payment closes the bill
// Whether a receipt or money paid ahead has settled the bill. False if its rows have changed.
bool isClosed(const DocumentCall& call);
// What a text means that the user types or picks in this cell or field.
Meant meantByTyping(const DocumentCall& call, const TZyColumn& column, const QString& typed);

// Header fields that tell a paper from the next one: its party, or else all codes that are required, such as the
// product or the stores that goods leave and reach. Empty: the form has no such field, and typing goes on in the rows.
QList<const TZyColumn*> partyFields(const TFormInfo& form);
bool hasParty(const TFormInfo& form);  // the party is an account, whose code may be typed in any cell
// Name of the account, item or store; a code without a name: the code.
QString nameOfCode(const TZyColumn& field, const QString& code);
const TZyColumn* changedParty(const DocumentCall& call);  // header field of the changed party; null: none has changed
QString changedDay(const DocumentCall& call);             // the changed date; "": the paper has its stored date

// Whether typing may begin the next paper. False: the paper on show is new, or the user has said that he corrects it.
bool mayBeFollowed(const TFormInfo& form, const Typist& typist);

// Asks the user if `meant` leaves a doubt. After a "No", which means a correction, no question comes until the next
// save.
bool isNextPaper(const DocumentCall& call, Meant meant, const QString& begunWith);

// Name of the account whose code was typed into a cell where it can't stand, while the paper still waits for its save:
// the clerk has gone on to the next party. "": no such code.
QString nextPartyIn(const DocumentCall& call, const TZyColumn& column);

// Whether the user corrects the stored paper on show, or has begun the next one over it.
//
// A stored paper says who, when and what. A user who enters one of these anew corrects it. One who enters two has begun
// the next paper, even if he types the same amount again. Behind a save he goes on with the next one, also when he has
// looked at other papers and come back: another party begins it at once, and the day and VAT rate that he typed above
// the rows go along. In a paper that he has only opened, or gone back to from a new one, he is judged by who, when and
// what.
//
// While a paper that began at once holds nothing but its party, he may leave it without a question. If he saves it so,
// he is asked whether the last one should be this party's. Enter answers "Yes" at first: the last paper comes back, is
// saved with that party, and what he types next is added to it: a payment by key follows its total. Enter answers "No"
// once he has said "No", or if the same paper would be corrected again: he is entering equal fees, and types the
// parties alone. The new paper stays then, and still needs its amount or goods.
//
// What he enters is noted in DocumentState::typed, and judged while he types (meantByTyping) and before the save
// (meantByChanges). On top of NextParty.cpp, five tables say what he means by it.
#pragma once

#include "forms/document/DocumentCall.h"

enum class Meant {
    ThisPaper,
    EitherPaper,  // the user is asked, and Enter answers "No"
    NextPaper,    // the user is asked, and Enter answers "Yes"
    NextAtOnce    // the next paper begins without a question
};
Meant meantByChanges(const DocumentCall& call);  // what the unsaved changes in the stored paper mean
// Whether the user enters a payment of an open bill. A date that he changes along with it is mostly the bill's
// closing date; if that is a week later or more, he is asked. The bill is the same one while all its items are still on
// it; a supplier's doesn't grow.
bool closesBill(const DocumentCall& call);
// Whether the user has entered a payment that the stored paper lacks: another amount, another way, or an equal amount
// while the bill is open.
bool hasNewPayment(const DocumentCall& call);
// Whether nothing of the stored bill is open any more. Once its rows have changed, a bill that was paid later counts as
// open again, and so does one that has outgrown its deposit.
bool isClosed(const DocumentCall& call);
// What the user means by a text that he types or picks in this cell or field.
Meant meantByTyping(const DocumentCall& call, const TZyColumn& column, const QString& typed);
// What he means by goods that he scans, wherever the cursor is. Only those of customers may be the next one's: counts,
// transfers and purchases go on after a save.
Meant meantByScan(const DocumentCall& call);

// Header fields that tell a paper from the next one: its party, or in a form without one all required codes, such as
// the stores that goods leave and reach.
QList<const TZyColumn*> partyFields(const TFormInfo& form);
// Whether the cursor waits in this field behind a save, since the next paper begins there. Whoever has clicked into it,
// or moved there, corrects the saved one or begins the next.
bool awaitsNextPaper(const DocumentCall& call, const TZyColumn& field);
bool hasParty(const TFormInfo& form);        // the form's papers have an account as their party
bool namesSomebody(const TZyColumn* field);  // by an account or detail account, not by an item or store
// Name of the account, detail account, item or store with this code; the code if it has no name.
QString nameOfCode(const TZyColumn& field, const QString& code);
// Whether the user has entered the header field since the paper was read or saved, also with the same text, or a
// command has changed it. False also if the form has no such field.
bool isEntered(const DocumentCall& call, QStringView field);
// The first of partyFields(), or the cost centre, that the user has entered anew in a stored paper; null: none. A party
// also counts if it is the same one.
const TZyColumn* enteredParty(const DocumentCall& call);
QString enteredText(const DocumentCall& call, QStringView field);  // text of the header field; "": it isn't entered

// Header fields that a user may type for the next paper before he names its party.
QStringList fieldsAhead(const TFormInfo& form);
// Whether the user has typed one of these, besides `column`, in a paper that he has just saved or paid. An account's
// code that he types next is the next party's, wherever it stands.
bool hasTypedAhead(const DocumentCall& call, const TZyColumn& column);

// Whether the user may add papers, and has the form's key Ctrl+N. If he hasn't, all that he types corrects the stored
// paper, and a scan behind a save is asked about: Enter answers "No", and leaves that paper as it was.
bool canBeginPaper(const DocumentCall& call);

bool isUndecided(const DocumentCall& call);    // the paper is stored, and the user hasn't said that he corrects it
bool mayBeFollowed(const DocumentCall& call);  // it is undecided, and what he enters may begin another one
// Name of the party that the paper was last read or saved with, or of the first code that stands for one; "": the form
// has neither.
QString formerParty(const DocumentCall& call);

// Whether the next paper begins. If `meant` leaves a doubt, the user is asked whether `begunWith` begins it. After a
// "No", which means a correction, he isn't asked again before the next save.
bool isNextPaper(const DocumentCall& call, Meant meant, const QString& begunWith);

// Name of the account whose code was typed as an amount or note, though it can't be meant there, "": none. A person's
// code can't be a note; a room's number can, though some account may have that code. The user is told, and types it
// once more if he means it. An Enter too many may have led him past the party's field, or he has gone on to the next
// party without noticing that this paper wasn't saved; then its code may stand in any cell of the rows.
QString nextPartyIn(const DocumentCall& call, const TZyColumn& column);

// Whether the user corrects the stored paper on show, or has begun the next one over it.
//
// Behind a save the cursor waits in the party's field. The party that is typed there begins the next paper at once.
// Enter does nothing there; Up, Down or a click lead back to the rows, and a row belongs to the paper into which it is
// typed. Of a list that is pasted there the user is asked.
//
// Two kinds of older papers count as just saved: one that was paid, but not saved, and one into whose note or rows
// Enters too many have led the next party's code. That user is told, and types it once more where the cursor waits.
//
// Any other stored paper is corrected, unless two of these were entered anew: who, when and what. Then the user is
// asked at the save. A text counts as entered if it was typed or picked, also the same one; Enter past it is no entry,
// nor is a slip that was put right.
//
// Where papers begin in their rows, as those of collected cheques do, no party tells the next one. So rows that are
// added to an earlier day's paper count as today's, unless that day was typed.
//
// The next paper takes along what was typed for it: its party or day, the rows, and a payment. Without rows of its own
// it gets all that is on show, but never the stored paper's money, due date or links. Changes of the stored paper
// aren't lost: the user is asked first whether to save its payment, or to discard what else has changed.
//
// A next paper with nothing but a party may have been meant as a correction of the last one's name. Its save asks that.
// Enter answers "Yes" at first, and "No" for somebody who enters equal fees and types the parties alone: that is, once
// he has said "No", or if the same paper would be corrected again.
#pragma once

#include "forms/document/DocumentCall.h"

enum class Meant {
    ThisPaper,
    EitherPaper,  // the user is asked, and Enter answers "No"
    NextPaper,    // the user is asked, and Enter answers "Yes"
    NextAtOnce    // the next paper begins without a question
};
Meant meantByChanges(const DocumentCall& call);  // what the unsaved changes in the stored paper mean
// Day that the changes give the paper: the one that the user has entered, or today's for rows of today. "": its own
QString dayOfChanges(const DocumentCall& call);
// Whether the user enters a payment of an open bill. A date that he changes along with it is mostly the bill's
// closing date; if that is a week later or more, he is asked. The bill is the same one while all its items are still on
// it; a supplier's doesn't grow.
bool closesBill(const DocumentCall& call);
// Whether the user has entered a payment that the stored paper lacks: another amount, or another way.
bool hasNewPayment(const DocumentCall& call);
// Whether nothing of the stored bill is open any more. Once its rows have changed, a bill that was paid later counts as
// open again, and so does one that has outgrown its deposit.
bool isClosed(const DocumentCall& call);
// What the user means by a text that he types or picks in one of partyFields().
Meant meantByNaming(const DocumentCall& call);
// What he means by goods that he scans, wherever the cursor is. Only those of customers may be the next one's: counts,
// transfers and purchases go on after a save.
Meant meantByScan(const DocumentCall& call);

// Header fields that tell a paper from the next one: its party, or in a form without one all required codes, such as
// the stores that goods leave and reach.
QList<const TZyColumn*> partyFields(const TFormInfo& form);
// Whether the next paper begins in this field: behind a save the cursor waits there, and Enter doesn't lead on, also if
// the user has typed the next paper's day first.
bool awaitsNextPaper(const DocumentCall& call, const TZyColumn& field);
bool beginsWithParty(const TFormInfo& form);  // where its papers begin, the cursor is in a party's field
bool hasParty(const TFormInfo& form);         // the form's papers have an account as their party
bool namesSomebody(const TZyColumn* field);   // by an account or detail account, not by an item or store
// Name of the account, detail account, item or store with this code; the code if it has no name.
QString nameOfCode(const TZyColumn& field, const QString& code);
// Whether the user has entered the header field since the paper was read or saved, also with the same text, or a
// command has changed it. False also if the form has no such field.
bool isEntered(const DocumentCall& call, QStringView field);
// The first of partyFields(), or the cost centre, that the user has entered anew in a stored paper; null: none. A party
// also counts if it is the same one.
const TZyColumn* enteredParty(const DocumentCall& call);
QString enteredText(const DocumentCall& call, QStringView field);  // text of the header field; "": it isn't entered

void noteWhoseRows(const DocumentCall& call);  // the rows on show belong to what stands above them
// Called when another party is named: what he has typed into the header belongs to the rows, but for a day or store,
// which may come before the name. What he types later is that party's.
void noteHeaderOfRows(const DocumentCall& call);
// Called when a figure was refused in a row, such as an item's code as a note. In a new document, below another party's
// name, it may be the next one's, so the save asks whose the rows are.
void noteStrayFigure(const DocumentCall& call);
// Asks whose goods or money something is, where both answers are as common, and a wrong one makes somebody owe what
// another one got. So the button in front decides nothing: with AnswerCancel the caller enters nothing, and the user is
// told.
int askWhose(const QString& question);
// Called when a row is begun, or its item or amount replaced, and again by the save while he hasn't said it. If the
// rows before that were typed below another party's name, asks whether they are still that party's: either the save was
// forgotten, or the name was wrong. An emptied name is somebody else's, as the walk-in customer's is. It is the same if
// the row before ends with a party's code as its price or note; see tellOfOtherParty(). In a stored paper this is asked
// of the rows that were added since its save. AnswerNo also means that nobody was asked. Without further rows only the
// name was corrected. A sale at the counter often gets its name last, but not if the walk-in customer was typed, nor
// behind "All cash" or "All by card".
int askWhoseRows(const DocumentCall& call);

// Whether the row with a number that is typed there comes into the document, as a cheque does. The field keeps no text.
bool bringsRows(const TZyColumn& field);
void noteBroughtRows(const DocumentCall& call);  // they count as typed

// Header fields that a user may type for the next paper before he names its party.
QStringList fieldsAhead(const TFormInfo& form);

// Whether the user may add papers, and has the form's key Ctrl+N. If he hasn't, all that he types corrects the stored
// paper, and a scan behind a save is asked about: Enter answers "No", and leaves that paper as it was.
bool canBeginPaper(const DocumentCall& call);

bool isUndecided(const DocumentCall& call);    // the paper is stored, and the user hasn't said that he corrects it
bool mayBeFollowed(const DocumentCall& call);  // it is undecided, and what he enters may begin another one
// Name of the party that the paper was last read or saved with, or of the first code that stands for one; "": the form
// has neither.
QString formerParty(const DocumentCall& call);

// Whether the next paper begins. If `meant` leaves a doubt, the user is asked whether `begunWith` begins it. After a
// "No", which means a correction, he isn't asked again before the next save. `more`: what else the question tells.
bool isNextPaper(const DocumentCall& call, Meant meant, const QString& begunWith, const QString& more = {});

// Name of the next party, whose code was typed into a field or cell where it can't be meant; "": none was. Either an
// Enter too many has passed the party's field, or the user hasn't noticed that this paper isn't saved. He is told, and
// types it once more if he means it.
QString nextPartyIn(const DocumentCall& call, const TZyColumn& column);
// A price may look like a party's code, and a note may well name somebody. Such a one is taken unasked, and a card
// shows whose it is: the save before it may have been forgotten. Behind a code, askWhoseRows() asks at the next row.
void tellOfOtherParty(const DocumentCall& call, const TZyColumn& column);

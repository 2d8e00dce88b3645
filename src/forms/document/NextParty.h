// Which paper does he mean? A stored paper says who, when and what, and whoever changes one of these corrects it.
// Another party with another day or other rows is the next paper, and so is a day that was still to come when this one
// was written: then both stay. Last month's rent that is opened and gets this month's date gives two rents.
//
// Whoever types from paper looks neither at the cursor nor at what he is asked. Behind a save another party begins the
// next paper at once, since its rows come later; saved alone, it was a correction. Where no party can stand, its code
// begins the next paper, too, also in one that was only looked at. What is scanned behind a save is the next customer's
// (goods/Scan.cpp).
#pragma once

#include "forms/document/DocumentCall.h"

enum class Meant {
    ThisPaper,
    EitherPaper,  // he is asked, and "No" is in front
    NextPaper,    // the same with "Yes"
    NextAtOnce    // he isn't asked
};
Meant meantByChanges(const DocumentCall& call);  // of a stored paper, which is about to be saved
bool closesBill(const DocumentCall& call);       // its closing day comes with its money: then it isn't the next one
Meant meantByTyping(const DocumentCall& call, const TZyColumn& column, const QString& typed);  // or by picking

// What tells a paper from the next one: its party, else the codes that its header must have, such as the product or the
// stores that goods leave and reach. Empty: nothing does, and typing goes on in the rows.
QList<const TZyColumn*> partyFields(const TFormInfo& form);
bool hasParty(const TFormInfo& form);                             // an account, which may be typed anywhere
QString nameOfCode(const TZyColumn& field, const QString& code);  // in the table of the field's codes
const TZyColumn* changedParty(const DocumentCall& call);  // null: the stored paper has the one that it was saved for
QString changedDay(const DocumentCall& call);             // "": so it is with its day

bool mayBeFollowed(const TFormInfo& form, const Typist& typist);  // he hasn't said that he corrects this one

// Asks where he may mean either. Whoever says that he corrects isn't asked again until the next save.
bool isNextPaper(const DocumentCall& call, Meant meant, const QString& begunWith);

// Whose code was typed there, though its save was forgotten or refused. "": nobody's, or one that belongs there.
QString nextPartyIn(const DocumentCall& call, const TZyColumn& column);

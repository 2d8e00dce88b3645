// When does Enter begin the next paper? Whoever types from paper goes on behind a save with the next one, and looks
// neither at the cursor nor at what he is asked. Scanned goods begin it by a rule of their own, see goods/Scan.cpp.
#pragma once

#include <QList>
#include <QString>

class TFormInfo;
class TZyColumn;
class Typist;

// What tells a paper from the next one: its party, else the codes that its header must have, such as the product or the
// stores that goods leave and reach. Empty: nothing does, and typing goes on in the rows.
QList<const TZyColumn*> partyFields(const TFormInfo& form);
bool hasParty(const TFormInfo& form);  // an account, which may be typed anywhere

// The paper on show was just saved, and nobody has said that he corrects it.
bool mayBeFollowed(const TFormInfo& form, const Typist& typist);

// By what was typed behind a save, or picked for the party's field. Nobody is asked about ThisPaper; "No" is in front
// for EitherPaper, and "Yes" for NextPaper.
enum class Meant { ThisPaper, EitherPaper, NextPaper };
Meant paperMeant(const TFormInfo& form, const Typist& typist, const TZyColumn& column, const QString& typed);

// Whose code was typed there, though its save was forgotten. "": nobody's, or one that belongs there.
QString nextPartyIn(const TFormInfo& form, const Typist& typist, const TZyColumn& column);

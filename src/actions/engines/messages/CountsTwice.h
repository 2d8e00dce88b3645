// Questions before a save about goods or money that other papers may have already. Enter answers "No".
// Everyday cases aren't asked about, such as the next instalment of a debt.
#pragma once

#include "actions/Call.h"

// Asks whether the goods or money in `lines` may count twice. "No" stops the script. "Yes" is kept in `accepted`, so
// that the next attempt to save asks again only if `lines` have changed.
void askAboutTwice(const Call& call, const QStringList& lines, QStringList& accepted);

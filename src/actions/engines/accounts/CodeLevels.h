// How long the codes of a level are. Each level adds the characters that its option names: SubjectLevel0 for level 1.
#pragma once

#include <QSet>
#include <QString>

int codeLength(const QString& scheme, int level);  // "Subject", 2; a level without its option adds nothing

// Lengths of the codes on the account levels that a script names: "3", "1-3-4", "2>" (all below level 2), "3<" (all
// above level 3). Any other text names no level. A level that is no digit, or isn't set up, is a script error.
QSet<int> accountCodeLengths(const QString& levels);

// Keyed, reversible scrambler for short texts that must not lie open in a table, such as user names. It hides, it
// doesn't protect: passwords are hashed (catalog/users/PasswordHash.h).
#pragma once

#include <QString>

// Each character becomes two of the key, hidden among random characters that the key doesn't have: the same text looks
// different each time, so compare unscrambled texts. A key needs 16 or more different letters and digits; with a worse
// one the result is empty.
QString ScrambleText(const QString& text, const QString& key, int minFill = 0, int maxFill = 5);

// Scrambles a user's log-in name. A long one gets fewer random characters, so that it fits its column: a Latin letter
// takes at least two characters there, and a Persian one six.
QString ScrambleName(const QString& name, const QString& key);

// The text, or the single character U+0001 when the key is no key or the text wasn't scrambled with it.
QString UnscrambleText(const QString& scrambled, const QString& key);

QString PickRandomChars(QString source, int count);  // without repetition

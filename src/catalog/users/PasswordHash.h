// Login passwords are stored as salted, slow hashes. A stored value that is none was written by an older version with
// the reversible scrambler: check it once with UnscrambleText and store the hash.
#pragma once

#include <QStringList>

// Nobody sees which letters and digits his keyboard writes into a field of dots, and the program changes its layout:
// what counts are the keys, named as on a Latin keyboard.
QString keysOfPassword(const QString& password);
QStringList passwordsMeant(const QString& typed);  // all that may have been kept for it, on whatever keyboard

QString hashPassword(const QString& password);  // different each time
bool isPasswordHash(const QString& stored);
bool passwordMatches(const QString& password, const QString& stored);  // false for anything that is no hash

// For the login. A right password that was still stored scrambled leaves its hash in `stored`, to be written back.
bool acceptPassword(const QString& password, QString& stored);

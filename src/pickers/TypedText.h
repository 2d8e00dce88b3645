// Compares typed with stored text by the database's rules, so that a search in memory finds the same rows as a
// statement. Letter case and the half-space don't count; the two forms of Yeh, Kaf and the digits are equal. Parts of a
// text are also found without the Hamza of an Alef or the dots of a final Heh.
#pragma once

#include <QString>

QString tidyTyped(const QString& typed);  // one line without outer blanks, Latin digits
bool containsTyped(const QString& text, const QString& typed);
bool startsWithTyped(const QString& text, const QString& typed);
int compareTyped(const QString& left, const QString& right);  // < 0, 0, > 0

QString likeEscaped(const QString& typed);  // for LIKE: "%", "_" and "[" stand for themselves; not quoted yet
QString quotedText(const QString& text);    // '…', or N'…' where a server would lose letters without the N

QString ungroupedDigits(const QString& typed);  // a part of a number, too: "1,25" as "125"
// "1,250", "۱۲۵۰" and "۱٫۵" as plain numbers, read as in a cell; "" for anything else.
QString typedNumber(const QString& typed, bool isMoney = false);
// "14050115", "1405/1/15", "050115", and "1/15" or "0115" in the active year, as "1405/01/15"; "" for anything else.
// A Gregorian date becomes its day in solar books.
QString typedDate(const QString& typed);

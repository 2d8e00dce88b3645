// Compares typed with stored text by the database's rules, so that a search in memory finds the same rows as a
// statement. Letter case and the half-space don't count; the two forms of Yeh, Kaf and the digits are equal. Parts of a
// text are also found without the Hamza of an Alef or the dots of a final Heh.
#pragma once

#include <QStringList>

#include <string>

std::u32string typedWeights(QString text);  // a number for each letter that counts, the same for equal ones
bool containsTyped(const QString& text, const QString& typed);
bool startsWithTyped(const QString& text, const QString& typed);
int compareTyped(const QString& left, const QString& right);  // < 0, 0, > 0

// All words, in any order: nobody knows in which one a line has them, or what stands between them. Their signs count
// only where the text has them, too, as in "O'Brien" or "R&D".
using TypedMatch = bool (*)(const QString& text, const QString& word);
bool hasTypedWords(const QString& text, const QString& typed, TypedMatch has = containsTyped);
// How many of the typed words the text has whole: whoever types "client 1" doesn't mean Client 10.
qsizetype wholeTypedWords(const QString& text, const QString& typed);
// Places of the lines that have all of them, in front those that have the most whole. Where no line has them, the
// beginning of a Latin name was typed on a keyboard that writes Persian or Arabic.
QList<int> linesWithTyped(const QStringList& lines, const QString& typed);
QString bareText(QString text);  // letters, digits and signs alone: a typed question mark or a blank is in no name

QString likeEscaped(const QString& typed);  // for LIKE: "%", "_" and "[" stand for themselves; not quoted yet

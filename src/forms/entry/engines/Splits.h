// How the parameters of data-entry commands are cut. Those that stand packed in the first one are a column of the
// command's row: threePacked and its sisters cut at commas and line breaks and keep blanks, these two trim. A longer
// list is commaItems(call.p1). An item that is asked for and missing ends the script.
#pragma once

#include "actions/Call.h"

inline constexpr Unpack threeTrimmed{3, 3, true}, upToThreeTrimmed{1, 3, true};

Items dashItems(const QString& text);  // "a-b-c", trimmed; none for an empty text

struct NamePair {
    QString first, second;
};
NamePair pairOf(const QString& text, QChar separator);  // "x:y", "name*factor"; trimmed, the second may be empty
std::vector<NamePair> columnMap(const QString& text);   // "a=b-c=d"; a name alone stands for both

// Finds a row's word among the words of a script, in either spelling of Yeh and Kaf. -1: the script doesn't name it.
qsizetype placeOf(const QStringList& words, const QString& word);
bool kindIsIn(const QString& kinds, const QString& kind);  // "1-12-4" holds 12, and not 2

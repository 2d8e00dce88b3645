// What was typed into a search or a filter, as texts, numbers and dates that can be looked for.
#pragma once

#include "toolkit/values/TypedWords.h"

QString tidyTyped(const QString& typed);  // one line without outer blanks, Latin digits
QString quotedText(const QString& text);  // '…', or N'…' where a server would lose letters without the N

QString ungroupedDigits(const QString& typed);  // a part of a number, too: "1,25" as "125"
// "1,250", "۱۲۵۰" and "۱٫۵" as plain numbers, read as in a cell; "" for anything else.
QString typedNumber(const QString& typed, bool isMoney = false);
// "14050115", "1405/1/15", "050115", and "1/15" or "0115" in the active year, as "1405/01/15"; "" for anything else.
// A Gregorian date becomes its day in solar books.
QString typedDate(const QString& typed);

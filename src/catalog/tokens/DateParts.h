// Joins and shifts the date texts that scripts and placeholders work with.
#pragma once

#include <QString>

QString MakeDateText(const QString& year, const QString& month, const QString& day);  // "1402", "3", "7": "1402/03/07"
QString workingDatePlus(int days);  // in the calendar of the working date; "" when that is no date
QString timeText();                 // now, as "14:05:09"

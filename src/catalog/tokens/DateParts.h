// Joins and shifts the date texts that scripts and placeholders work with.
#pragma once

#include <QString>

QString MakeDateText(const QString& year, const QString& month, const QString& day);  // "1402", "3", "7": "1402/03/07"
QString datePlus(const QString& date, int days);  // in the calendar that it is written in; "" when it is no date
QString dayBefore(const QString& date);           // the text itself when it is no date
QString timeText();                               // now, as "14:05:09"

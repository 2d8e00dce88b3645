// Persian words for months and days of the month, as documents print them.
#pragma once

#include <QString>

QString monthName(int month);  // in the language of the session; "" outside 1 to 12
QString dayOrdinal(int day);   // "يکم" …; "" outside 1 to 31

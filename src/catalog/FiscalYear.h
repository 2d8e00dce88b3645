// The days of the fiscal year that the user works in, and of its months.
#pragma once

#include <QString>

struct DayRange {
    QString from, to;
};
DayRange storedYear();  // the fiscal year's first and last day; empty: nobody has set them
// A month's first and last day, in whichever calendar year the fiscal one has it; 0 is the whole year, -1 today.
DayRange monthRange(int month);
DayRange monthRange(int month, const DayRange& year);  // of the stored year, for whoever asks for several months
DayRange monthBefore(int months);                      // 0 is the month of the working date

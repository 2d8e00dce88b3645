// One person's month, counted from his attendance sheet: for each day its date r1t, arrival r1i (or a word), leaving
// r1o and shift r1n. Times are minutes; a time before the one that it follows lies on the next day.
#pragma once

#include "toolkit/query/ZyQuery.h"

#include <bitset>

struct WorkRules {
    static WorkRules ofActiveMonth();  // with its calendar and the options

    bool byShifts = false;            // each day has its own shift; false: the sheet's fixed hours hold
    bool presenceOnHolidays = false;  // fixed hours: a holiday asks for its minutes of presence
    bool blankDayEndsMonth = false;   // leaving at "00:00" means midnight; false: both are days without work
    QString payKindField;

    std::bitset<32> holidays, fridays;
    qint64 daysOfFlatMonth = 30;
    double dayRest = 0, nightRest = 0, fridayPresence = 0, holidayPresence = 0, longHoliday = 0;
};

struct WorkMonth {
    double standardDay = 0;
    int workDays = 0, holidays = 0, closedDays = 0, leaveDays = 0, absences = 0;
    double worked = 0, rested = 0, overtime = 0, shortfall = 0;

    // By shifts
    int mornings = 0, evenings = 0, nights = 0;
    int holidaysAgainstLeave = 0;
    double nightMinutes = 0;

    // By fixed hours
    int nightShifts = 0, longHolidays = 0;
    double holidayMinutes = 0;
};

// Counts a person's month. A person whose two accounts were merged has two sheets; values for the whole month stand in
// the first.
WorkMonth countMonth(const std::vector<TZyQuery>& sheets, const WorkRules& rules);
int minutesBetween(const QString& from, const QString& to);  // "22:00", "06:00": 480; what is no time is an error

// How long ago is long ago, wherever the program works out what a clerk means.
#pragma once

// An open bill that gets a day so much later may be a guest's who leaves now, or the next one of a customer who comes
// every week.
inline constexpr int daysToNextVisit = 7;

// What belongs together is entered within so many days: a delivery and its bill, a bill and its payment, a month and
// its pay. It is more than a week, since some suppliers bill weekly, and too few to find last month's equal fee.
inline constexpr int daysToFollow = 10;

// A due date typed without its year may have passed by so many months, as that of a cheque that nobody has collected.
// One that would have passed longer ago is next year's.
inline constexpr int monthsPastDue = 1;

// Number of a party's newest papers that are searched for goods that stand in the books already, so that nobody waits
// long for a frequent customer.
inline constexpr int papersSearched = 100;

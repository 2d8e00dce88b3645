// The opening balances of the year that a user opens. They follow last year's books, which get late papers and
// corrections when the new year is open already.
#pragma once

#include <QString>

// Renews them if last year's books hold something else by now and the user may run "New fiscal year". `startForm`: the
// form whose menu has that entry. Returns what a card shall tell him; "": nothing. Whatever happens, the same books are
// open behind it.
QString followLastYear(const QString& startForm);

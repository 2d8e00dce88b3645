// Exchange of a code in definitions, which name accounts and goods in posting rules, defaults and parameters.
#pragma once

#include <QString>

// Changes each cell that is exactly `from` to `to`, in one transaction over a table of the main catalog. Only text
// columns of codes are changed: their name ends with "Code", or they hold nothing but digits. Columns of keys and kinds
// stay.
void CodeExchange(const QString& table, const QString& from, const QString& to);

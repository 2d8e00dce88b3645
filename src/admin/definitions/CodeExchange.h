// Replacement of a code in one table of definitions, such as an account's code in the posting rules.
#pragma once

#include <QString>

// Replaces the code `from` by `to` in one table of the main catalog. Only text columns that look like codes are
// searched: their name ends with "Code", or all their cells are digits. Columns of keys and kinds (named …Id and …Type)
// are left out.
void CodeExchange(const QString& table, const QString& from, const QString& to);

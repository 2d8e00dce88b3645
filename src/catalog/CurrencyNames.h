// Papers and lists know a currency by its stored name, letter for letter. People type others: usual spellings, English
// names, codes and signs.
#pragma once

#include <QStringList>

// The stored names that may be meant: the one of that name or spelling, else the active ones that hold the text.
QStringList currenciesNamed(const QString& typed);

// Whether titles of a list name one of the shop's foreign currencies, as "Price (USD)" does.
bool nameForeignCurrency(const QStringList& titles);

// What to tell of titles, or signs beside figures, that name another money than that of the books, such as tomans where
// those are in rials.
QString otherMoneyIn(const QStringList& told);

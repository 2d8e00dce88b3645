// What the books know of a list's texts.
#pragma once

#include "toolkit/values/Amount.h"

#include <QHash>
#include <QStringList>

#include <functional>

class TZyColumn;

struct KnownTexts {
    bool areCodes = false;               // the column takes codes of the books
    QHash<QString, QString> codes = {};  // by the bareName() of codes, barcodes and names that only one has
    QHash<QString, QString> names = {};  // by code
    QHash<QString, std::pair<Amount, Amount>> prices = {};  // of goods by code: what they cost, and are sold for
};
// Of what the column takes; without a column, of accounts.
using CodesInBooks = std::function<KnownTexts(const TZyColumn* column, const QStringList& texts)>;
inline const CodesInBooks noBooks = [](const TZyColumn*, const QStringList&) { return KnownTexts(); };

// Typed texts and the lists that they choose from.
#pragma once

#include "sqlserver/Collation.h"

#include <QStringList>

#include <algorithm>

// The item that reads like the text, -1 for none: keyboards differ in their letters for Kaf and Yeh.
inline qsizetype itemLike(const QStringList& items, const QString& text) {
    if (const qsizetype same = items.indexOf(text); same >= 0) return same;
    const QString wanted = sqlserver::withPersianLetters(text);
    const auto found =
        std::ranges::find_if(items, [&](const QString& item) { return sqlserver::withPersianLetters(item) == wanted; });
    return found == items.end() ? -1 : found - items.begin();
}

// Of a list with codes: the code of the item with this name. Codes themselves and other texts stay.
inline QString codeOfItem(const QStringList& names, const QStringList& codes, const QString& text) {
    bool isCode = false;
    text.toLongLong(&isCode);
    const qsizetype item = isCode || text.isEmpty() ? -1 : itemLike(names, text);
    return item >= 0 && item < codes.size() ? codes[item] : text;
}

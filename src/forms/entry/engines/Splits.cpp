/*
 * Cuts the packed parameters of commands into items and pairs, and finds words in such lists.
 */
#include "forms/entry/engines/Splits.h"

#include "toolkit/values/SameWords.h"

Items dashItems(const QString& text) {
    return text.trimmed().isEmpty() ? Items() : itemsOf(text, u"-");
}

NamePair pairOf(const QString& text, QChar separator) {
    // Only the first separator cuts: "a*b*c" gives "a" and "b*c".
    return {text.section(separator, 0, 0).trimmed(), text.section(separator, 1).trimmed()};
}

std::vector<NamePair> columnMap(const QString& text) {
    std::vector<NamePair> map;
    // "a=b-c" gives the pairs a, b and c, c; empty items are passed over.
    for (const QString& item : dashItems(text))
        if (!item.isEmpty()) map.push_back(item.contains(u'=') ? pairOf(item, u'=') : NamePair{item, item});
    return map;
}

qsizetype placeOf(const QStringList& words, const QString& word) {
    const auto found = std::ranges::find_if(words, [&](const QString& one) { return sameWords(one, word); });
    return found == words.end() ? -1 : found - words.begin();
}

bool kindIsIn(const QString& kinds, const QString& kind) {
    // Whole items are compared, which is why "12" doesn't match 2.
    return !kind.trimmed().isEmpty() && placeOf(dashItems(kinds).all(), kind) >= 0;
}

#include "forms/entry/engines/Splits.h"

Items dashItems(const QString& text) {
    return text.trimmed().isEmpty() ? Items() : itemsOf(text, u"-");
}

NamePair pairOf(const QString& text, QChar separator) {
    return {text.section(separator, 0, 0).trimmed(), text.section(separator, 1).trimmed()};
}

std::vector<NamePair> columnMap(const QString& text) {
    std::vector<NamePair> map;
    for (const QString& item : dashItems(text))
        if (!item.isEmpty()) map.push_back(item.contains(u'=') ? pairOf(item, u'=') : NamePair{item, item});
    return map;
}

bool kindIsIn(const QString& kinds, const QString& kind) {
    return !kind.trimmed().isEmpty() && dashItems(kinds).all().contains(kind.trimmed());
}

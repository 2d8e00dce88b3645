// Parameters that hold several items. Asking for an item that isn't there ends the script with an error; an empty text
// is one empty item.
#pragma once

#include <QStringList>

class Items {
public:
    Items() = default;
    explicit Items(QStringList items) : m_items(std::move(items)) {}

    const QString& operator[](qsizetype index) const;  // throws ScriptError
    QString value(qsizetype index, const QString& otherwise = {}) const { return m_items.value(index, otherwise); }
    qsizetype size() const { return m_items.size(); }
    const QStringList& all() const { return m_items; }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    QStringList m_items;
};

Items commaItems(const QString& text);                   // cut at commas and line breaks, not trimmed
Items itemsOf(QStringView text, QStringView separator);  // trimmed

// Spreads the first parameter over all. A script step has three parameters, but a "name=value" line only one, so many
// commands accept all parameters in the first, with commas between them.
struct Unpack {
    int least = 0;  // fewer items are an error
    int most = 0;   // so many parameters are replaced; 0: the command has no such form
    bool trims = false;
};
inline constexpr Unpack twoPacked{2, 2}, threePacked{3, 3}, twoOrThreePacked{2, 3};

// A count says what lay in a store, whatever is corrected later. What it has more or less than the books depends on
// counts before it, and on notes that it took as goods whose invoice is still to come: whoever corrects or deletes one
// of these changes what the counts behind it found. A note may also change because its goods came back since, or be
// deleted to be typed again. Then the count was right, which only the user knows. Made before the change and asked
// after it, both in its transaction.
#pragma once

#include "forms/document/DocumentCall.h"

#include <map>
#include <optional>
#include <tuple>
#include <vector>

class FollowingCounts {
public:
    FollowingCounts(const DocumentCall& call, const QString& document);  // a condition on its header; empty: a new one

    // Counts up to the day `unchanged` stay as they were, whatever becomes of the note. While it is missing: the days
    // of those that would change. Then this change is undone, and repeated once the user has answered.
    QStringList follow(const std::optional<QString>& unchanged, qint64 newId = 0);

private:
    enum class Kind { Other, Note, Count };
    struct Place {
        QString store, item, date, moment;  // when a count was compared with the books, and a note created
        bool operator<(const Place& other) const {
            return std::tie(store, item, date, moment) < std::tie(other.store, other.item, other.date, other.moment);
        }
    };
    using Goods = std::map<Place, Amount>;
    struct Change {
        QString store, date, moment;
        qint64 document;
        Amount amount;
    };
    using Changes = std::vector<Change>;

    Goods goods() const;
    bool isLastCount() const;
    bool changeCounts(const QString& item, const Changes& own, const QString& unchanged, QStringList& days);
    void costChanged() const;

    const int m_direction;
    const Kind m_kind;
    qint64 m_id = 0;
    QString m_createdAt;
    Goods m_before;
    std::vector<std::pair<qint64, QString>> m_changed;  // counts with the item
};

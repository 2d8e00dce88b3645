// A count may have taken the goods of a note as ones whose invoice is still to come. Whoever corrects or deletes the
// note later corrects what that count expected, and so what it found; a note that is deleted and typed again is
// corrected, too. Made before the change and asked after it, both in its transaction.
#pragma once

#include "forms/document/DocumentCall.h"

#include <map>
#include <tuple>
#include <vector>

class CountedNotes {
public:
    CountedNotes(const DocumentCall& call, const QString& document);  // a condition on its header; empty: a new one

    void follow(qint64 newId = 0);

private:
    struct Place {
        QString store, item, date;
        bool operator<(const Place& other) const {
            return std::tie(store, item, date) < std::tie(other.store, other.item, other.date);
        }
    };
    using Goods = std::map<Place, Amount>;
    Goods goods() const;
    void findDeleted(qint64 newId);
    struct Change {
        QString store, date;
        Amount amount;
    };
    using Changes = std::vector<Change>;
    bool changeCounts(const QString& item, const Changes& noted) const;

    const int m_direction;
    QString m_id;  // empty: no count has heeded it
    QString m_savedAt;
    Goods m_before;
};

// A count says what lay in a store, whatever is entered or corrected later. What it has more or less than the books
// depends on the papers and counts of the days before it, and on notes that it took as goods whose invoice is still to
// come: whoever changes one of these changes what the counts behind it found. Goods may also have moved only after the
// count, whatever day their paper has, or a note may be deleted to be typed again. Then the count stays as it is, which
// only the user knows. Made before the change and asked after it, both in its transaction.
#pragma once

#include "forms/document/saving/StoredChange.h"

#include <map>
#include <optional>
#include <tuple>
#include <vector>

class FollowingCounts {
public:
    FollowingCounts(const DocumentCall& call, const QString& document);  // a condition on its header; empty: a new one

    // Counts up to the day `unchanged` stay as they were. While it is missing, those that the user must be asked about.
    // Then this change is undone, and repeated once he has answered.
    ChangeAnswer follow(const std::optional<QString>& unchanged, qint64 newId = 0);

private:
    enum class Kind { Other, Note, Count, Booked };  // the last one moves goods in the books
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
        bool isBefore(const Change& other) const {
            return std::tie(date, moment, document) < std::tie(other.date, other.moment, other.document);
        }
    };
    using Changes = std::vector<Change>;
    using ChangesOfItems = std::map<QString, Changes>;

    Goods goods() const;
    bool isCountedSince(const QString& day) const;
    bool knows(const Change& count) const;
    bool staysAsItIs(const Change& count, bool isLess);
    ChangesOfItems byItems(const Goods& goods) const;
    bool changeCounts(const QString& item, const Changes& own, const Changes& before);
    void costChanged() const;

    const int m_direction;
    Kind m_kind;
    qint64 m_id = 0;
    QString m_createdAt = QStringLiteral("~");  // a new one is behind all counts of its day
    QString m_dayBefore, m_day, m_movedAfter;
    Goods m_before;
    std::optional<QString> m_unchanged;
    bool m_isNews = false;                              // to a count that he is asked about
    QStringList m_asked;                                // days of counts
    std::vector<std::pair<qint64, QString>> m_changed;  // counts with the item
};

// Later counts follow a changed paper. A counted quantity stands, whatever is entered, corrected or deleted afterwards.
// But a count books the difference to the stock that it was compared with, and an earlier paper may change that stock:
//
//   changed paper                        changes in later counts                  unless
//   a note whose invoice is to come      goods beside the books (SCount)          they had been delivered as it said
//   another count                        stock in the books (FC4)
//   any other paper that moves goods     stock in the books (FC4)                 they moved only after that count
//
// Only people know the last column, so they are asked. A count whose difference has changed in turn changes the counts
// behind it.
#pragma once

#include "forms/document/saving/StoredChange.h"

#include <map>
#include <optional>
#include <tuple>
#include <vector>

class FollowingCounts {
public:
    // Before the paper changes, in that transaction. `document`: a condition on its header; empty: a new one.
    FollowingCounts(const DocumentCall& call, const QString& document);

    // Behind the change. Counts up to the day `unchanged` stay as they were. While it is missing, those that the user
    // must be asked about: then this change is undone, and repeated once he has answered.
    ChangeAnswer follow(const std::optional<QString>& unchanged, qint64 newId = 0);

private:
    enum class Kind { Other, Note, Count, Goods };
    enum class Follows { No, Yes, IfUserSaysSo };
    struct Moment {  // a count knows the papers, and the counts, that come before it in this order
        QString day;
        QString typed;  // when; of a count: when it was compared
        qint64 document = 0;
        bool operator==(const Moment&) const = default;
        bool operator<(const Moment& other) const {
            return std::tie(day, typed, document) < std::tie(other.day, other.typed, other.document);
        }
    };
    struct Move {
        Moment at;
        QString store;
        Amount amount;
        bool operator==(const Move&) const = default;
    };
    using MovesByItem = std::map<QString, std::vector<Move>>;
    struct Paper {
        Moment at{{}, QStringLiteral("~")};  // a new paper stands behind all counts of its day
        MovesByItem moves;
    };
    struct Count {
        Moment at;
        QString item, store;
        bool countsAllStores, hasNotes;
        Amount surplus;

        Amount sumOf(const MovesByItem& moves) const;  // movements of the counted goods before the count
    };

    void readMoves(Paper& paper) const;
    std::vector<Count> countsOfChangedItems() const;
    bool wasKnownTo(const Count& count) const;
    Follows followsGoods(const Count& count, Amount had, Amount change) const;
    Amount changeIn(const Count& count, const std::optional<QString>& unchanged);  // notes what the user must be asked
    ChangeAnswer question() const;

    const DocumentCall& m_call;
    Kind m_kind;
    Paper m_before, m_now;
    // The user's answer when the paper was entered behind counts: day of the last count before its goods moved; '':
    // they moved before all counts.
    std::optional<QString> m_movedAfter;
    bool m_isNews = false;              // to a count that the user is asked about
    std::map<QString, Amount> m_asked;  // the days of such counts, and how much of their surplus the change explains
};

// The save of a count keeps the stock that it is compared with, if that has followed another paper since its window
// read it.
void keepWhatFollowed(const DocumentCall& call, qint64 document, std::vector<TDualList>& rows);

// What was counted stands, whatever is entered, corrected or deleted afterwards. But a count moves the difference to
// what it was compared with, and a paper of before it may change that:
//
//   the paper                              changes in the counts behind it      unless
//   a note: its invoice is still to come   what lay beside the books (SCount)   the goods had been delivered as it said
//   another count                          what the books had (FC4)
//   any other that moves goods             what the books had (FC4)             they moved only after that count
//
// The last column only people know, so they are asked. A count that moves something else now changes those behind it,
// too.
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
        Moment at{{}, QStringLiteral("~")};  // a new one is behind all counts of its day
        MovesByItem moves;
    };
    struct Count {
        Moment at;
        QString item, store;
        bool countsAllStores, hasNotes;
        Amount surplus;

        Amount sumOf(const MovesByItem& moves) const;  // of its goods, before it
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
    // What was said of the paper when it was entered behind counts: its goods moved after that of this day, or before
    // all ('').
    std::optional<QString> m_movedAfter;
    bool m_isNews = false;              // to a count that the user is asked about
    std::map<QString, Amount> m_asked;  // the days of such counts, and how much of their surplus the change explains
};

// What a count is compared with may have changed since its window read it, without a word: its save keeps that.
void keepWhatFollowed(const DocumentCall& call, qint64 document, std::vector<TDualList>& rows);

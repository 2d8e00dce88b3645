// Counts of the stock follow when an earlier paper changes. A counted quantity stands, whatever is entered, corrected
// or deleted afterwards. But a count books the difference to the stock that it was compared with, and an earlier paper
// may change that stock:
//
//   changed paper                        changes in later counts                  unless
//   a note whose invoice is to come      goods beside the books (SCount)          they had been delivered as it said
//   another count                        stock in the books (FC4)
//   any other paper that moves goods     stock in the books (FC4)                 they moved only after that count
//
// Only people know when goods have really moved, so they are asked about the last column. A count whose difference has
// changed in turn changes the counts after it.
#pragma once

#include "forms/document/saving/StoredChange.h"

#include <map>
#include <optional>
#include <tuple>
#include <vector>

class FollowingCounts {
public:
    // Made before the paper changes, in the same transaction. `document`: condition on the paper's header; empty: a new
    // paper.
    FollowingCounts(const DocumentCall& call, const QString& document);

    // Changes the counts, after the paper has changed. Counts up to the day `unchanged` stay as they were. Without this
    // day, the answer lists the counts about which the user must be asked. Then the change is undone, and repeated once
    // he has answered.
    ChangeAnswer follow(const std::optional<QString>& unchanged, qint64 newId = 0);

private:
    enum class Kind { Other, Note, Count, Goods };
    enum class Follows { No, Yes, IfUserSaysSo };
    struct Moment {  // a count knows the papers, and the counts, that come before it in this order
        QString day;
        QString typed;  // time of typing; of a count: time of its comparison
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
        Moment at{{}, QStringLiteral("~")};  // a new paper comes after all counts of its day
        MovesByItem moves;
    };
    struct Count {
        Moment at;
        QString item, store;
        bool countsAllStores, hasNotes;
        Amount surplus;

        Amount sumOf(const MovesByItem& moves) const;  // sum of the goods' movements before the count
    };

    void readMoves(Paper& paper) const;
    std::vector<Count> countsOfChangedItems() const;
    bool wasKnownTo(const Count& count) const;
    Follows followsGoods(const Count& count, Amount had, Amount change) const;
    // Also notes counts about which the user must be asked.
    Amount changeIn(const Count& count, const std::optional<QString>& unchanged);
    ChangeAnswer question() const;

    const DocumentCall& m_call;
    Kind m_kind;
    Paper m_before, m_now;
    // The user's answer, if the paper was typed after a count: day of the last count before the paper's goods moved;
    // '': the goods moved before all counts.
    std::optional<QString> m_movedAfter;
    bool m_isNews = false;  // true: the paper was typed after a count about which the user is asked
    // Days of the counts to ask about, and how much of their surplus the change explains.
    std::map<QString, Amount> m_asked;
};

// Keeps, when a count is saved, the stock with which it was compared, if another paper has changed that since the
// window read the count.
void keepWhatFollowed(const DocumentCall& call, qint64 document, std::vector<TDualList>& rows);

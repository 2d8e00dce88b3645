// Corrects the counts of the stock that follow a changed paper. A counted quantity stands, whatever is entered,
// corrected or deleted afterwards. But a count books the difference to the stock that it was compared with, and an
// earlier paper may change that stock.
//
// Notes whose invoice is still to come change the goods beside the books (SCount), other papers the stock in the books
// (FC4). Only people know whether the goods had moved when they were counted, so the user is asked if there is a doubt.
// A corrected count changes the counts after it, too.
#pragma once

#include "forms/document/saving/StoredChange.h"

#include <map>
#include <optional>
#include <tuple>
#include <vector>

class FollowingCounts {
public:
    // Remembers the paper's goods before it changes, in the same transaction. `document`: condition for the paper's
    // header; empty: a new paper.
    FollowingCounts(const DocumentCall& call, const QString& document);

    // Corrects the counts, once the paper has changed. If the user must be asked about some of them, the answer lists
    // their days: the caller then undoes the change, asks, and repeats it. `unchanged` is what the user said: the day
    // of the last count that stays as it is; "": none of them does; no value: he wasn't asked yet. `newId`: id that a
    // new paper has got.
    ChangeAnswer follow(const std::optional<QString>& unchanged, qint64 newId = 0);

private:
    enum class Kind { Other, Note, Count, Goods };
    enum class Follows { No, Yes, IfUserSaysSo };
    struct Moment {  // puts papers and counts in the order of time
        QString day;
        QString typed;  // when the paper was typed; of a count: when it was compared with the books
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
        Moment at{{}, QStringLiteral("~")};  // a new paper is typed after the counts of its day: "~" follows any time
        MovesByItem moves;
    };
    struct Count {
        Moment at;
        QString item, store;
        bool countsAllStores, hasNotes;
        Amount surplus;

        // How much of the counted item the moves brought into the counted store before the count. With
        // `countsAllStores`: into all stores of the shop.
        Amount sumOf(const MovesByItem& moves) const;
    };

    void readMoves(Paper& paper) const;
    std::vector<Count> countsOfChangedItems() const;
    bool wasKnownTo(const Count& count) const;
    Follows followsGoods(const Count& count, Amount had, Amount change) const;
    Amount changeIn(const Count& count, const std::optional<QString>& unchanged);
    ChangeAnswer question() const;

    const DocumentCall& m_call;
    Kind m_kind;
    Paper m_before, m_now;
    // The user's former answer: day of the last count before the paper's goods moved. "": they had moved before all
    // counts. No value: no such answer is stored.
    std::optional<QString> m_movedAfter;
    bool m_isNews = false;  // a count to ask about didn't know the paper, so the user's answer is stored
    // Counts to ask about: their day, and by how much the paper's change makes their difference smaller.
    std::map<QString, Amount> m_asked;
};

// Before a count is saved again: `rows` take the compared stock from the stored rows of the count, and the cost if the
// counted quantity is unchanged. Another paper may have corrected the stored rows since the window read them.
void keepWhatFollowed(const DocumentCall& call, qint64 document, std::vector<TDualList>& rows);

// Each stored row carries its quantities once more with a sign, plus for goods that come and minus for goods that go:
// stock is the sum of such a column. Which kinds come and go is said by options; only rows of SType 1 move goods.
#pragma once

#include "toolkit/query/DualList.h"

#include <QStringList>

#include <vector>

enum class SecondStock { None, ByOwnLists, LikeFirst };  // what the second stock column, FCountSignG, counts
// Tables whose rows count as one piece each: PazireshRow (the reception's), or all other tables.
enum class PieceKinds { None, InReception, OutsideReception };

struct SignRules {
    SecondStock secondStock = SecondStock::None;
    PieceKinds pieces = PieceKinds::None;
    bool openingStockEnters = false;  // opening stock (SType 23) enters the stock, if its rows are single records
    bool goodsOnly = false;           // rows that move no goods don't even get zeros
};

class SignColumns {
public:
    SignColumns(const SignRules& rules, const QString& table);  // reads the lists of kinds from options

    enum class Extent { Stock, All, AllOfSingleRecord };  // Stock: only FCountSign, FCountSignG and FCountSignRH
    void addTo(TDualList& record, Extent extent) const;   // adds signed quantities by the record's own SType and AType

private:
    struct Sign {
        QString column, source;
        QStringList exits, entries;  // kinds of outgoing and incoming goods; a kind in both lists counts as incoming
        bool startsAtZero = true;    // false: only rows of a listed kind fill the column
        bool ofStock = false;
        bool onePiece = false;
        bool takesOpeningStock = false;
    };
    std::vector<Sign> m_signs;  // for the same column, a later sign overrides an earlier one
    bool m_goodsOnly;
};

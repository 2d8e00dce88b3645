// Rows of goods store their quantities once more with a sign, plus for goods that come and minus for goods that go: the
// sum of FCountSign is the stock in the books. Options list the kinds of documents that bring goods, and those that
// take them.
#pragma once

#include "toolkit/query/DualList.h"

#include <QStringList>

#include <vector>

enum class SecondStock { None, ByOwnLists, LikeFirst };  // how FCountSignG, a second count of the same goods, is filled
// Which rows count as one piece in FCountSign, whatever their quantity, if the options ExitTypeP or InputTypeP list
// their kind. InReception: rows of the table PazireshRow (paziresh: admission, as of goods for service).
// OutsideReception: rows of all other tables.
enum class PieceKinds { None, InReception, OutsideReception };

struct SignRules {
    SecondStock secondStock = SecondStock::None;
    PieceKinds pieces = PieceKinds::None;
    bool openingStockEnters = false;  // opening stock (SType 23) enters the stock, if its rows are single records
    bool goodsOnly = false;           // rows outside SType 1 keep the signed quantities that their form gives them
};

class SignColumns {
public:
    SignColumns(const SignRules& rules, const QString& table);  // reads the lists of kinds from options

    // Which columns a record gets. Stock: FCountSign, FCountSignG and FCountSignRH. AllOfSingleRecord: all columns, in
    // which opening stock may count, too.
    enum class Extent { Stock, All, AllOfSingleRecord };
    void addTo(TDualList& record, Extent extent) const;  // adds signed quantities by the record's own SType and AType

private:
    struct Sign {
        QString column, source;
        QStringList exits, entries;  // kinds of outgoing and incoming goods; a kind in both lists counts as incoming
        bool startsAtZero = true;    // false: rows of unlisted kinds keep what an earlier Sign has put into the column
        bool ofStock = false;
        bool onePiece = false;
        bool takesOpeningStock = false;
    };
    std::vector<Sign> m_signs;  // columns to fill, in this order; a later one may overwrite an earlier one's column
    bool m_goodsOnly;
};

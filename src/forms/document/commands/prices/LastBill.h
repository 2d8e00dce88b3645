// The last bill for goods that come back from a customer or go back to a supplier.
#pragma once

#include "forms/document/DocumentCall.h"

#include <optional>

inline constexpr int mostPriceDecimals = 6;  // of a unit price, as in the command Math

struct BilledVat {
    Amount rate;
    bool isCost = false;  // the shop couldn't reclaim it, so it was a part of what the purchased goods cost
};

struct Bill {
    Amount price;  // what each piece came to
    BilledVat vat;
    QString currency;
    Amount currencyRate;
};

// The party's newest bill that charged for the item, in this year's books or else in last year's. `piece`: serial
// number of the returned piece, whose own bill counts; "": none. Nothing: the party was never billed for the item.
std::optional<Bill> lastBill(const DocumentCall& call, const QString& party, const QString& item, const QString& piece);

// What each of some pieces came to that come back together, those of the newest bills first; none comes back twice,
// whichever return was typed first. `above`: pieces in the return's rows above. Nothing: neither this year's books nor
// last year's have a bill for such pieces.
struct PiecePrice {
    Amount price;
    Amount inCurrency;  // in the return's currency, at the rates of the bills; 0: the return has none
};
std::optional<PiecePrice> priceOfPieces(const DocumentCall& call, const QString& party, const QString& item,
                                        const Amount& above, const Amount& pieces);

// VAT of the walk-in customer's newest bill for the item.
std::optional<BilledVat> walkInsVat(const DocumentCall& call, const QString& party, const QString& item);

// The last bill for goods that come back from a customer or go back to a supplier.
#pragma once

#include "forms/document/DocumentCall.h"

#include <optional>

inline constexpr int mostPriceDecimals = 6;  // of a unit price, as in the command Math

// Party, named invoice and currency that the prices of the returned goods on show belong to.
struct PricedFor {
    static PricedFor of(const DocumentCall& call);
    bool operator==(const PricedFor&) const = default;
    bool hasBillsOf(const PricedFor& other) const { return party == other.party && invoice == other.invoice; }
    QString party;
    QString invoice;  // year and number of the one that a sales return settles; "": it names none
    QString currency;
};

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

// The bill for the item that the return names, or else the party's newest one that charged for it, in this year's books
// or else in last year's. `piece`: serial number of the returned piece, whose own bill counts; "": none. Nothing: the
// party was never billed for the item.
std::optional<Bill> lastBill(const DocumentCall& call, const PricedFor& whose, const QString& item,
                             const QString& piece);

struct PiecePrice {
    Amount price;
    Amount inCurrency;  // in the return's currency, at the rates of the bills; 0: the return has none
};

// What each of some pieces came to that come back together, those of the named bill and of the newest ones first; none
// comes back twice, whichever return was typed first. `above`: pieces in the return's rows above. Nothing: neither this
// year's books nor last year's have a bill for such pieces.
std::optional<PiecePrice> priceOfPieces(const DocumentCall& call, const PricedFor& whose, const QString& item,
                                        const Amount& above, const Amount& pieces);

// VAT of the walk-in customer's newest bill for the item.
std::optional<BilledVat> walkInsVat(const DocumentCall& call, const QString& party, const QString& item);

// The new year may have counted its goods before a mistake of the old one is corrected. What the opening stock then
// changes by lay on the shelf already: the first count that had found it too much or too little knows it now, and finds
// it no more. What none had found came or left behind the counts, and moves the stock.
#pragma once

#include "admin/years/CarriedCodes.h"
#include "toolkit/values/Amount.h"

#include <map>

class CountedOpening {
public:
    explicit CountedOpening(const NextYear& next);  // before the opening stock is renewed

    void tellCounts(const CarriedCodes& codes);  // once it is, but not yet the notes

private:
    using Quantities = std::map<QString, std::map<QString, Amount>>;  // by item and store
    Quantities sums(const QString& ofItemsAndStores) const;
    Quantities carriedStock() const;
    Quantities newlyBeside(const CarriedCodes& codes) const;

    sqlserver::Connection& m_books;
    const QString m_year;
    const Quantities m_before;
};

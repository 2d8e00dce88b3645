// The new year may have counted its goods before a mistake of the old one is corrected. What the opening stock then
// changes by lay on the shelf already: the first count that had found it too much or too little knows it now, and finds
// it no more. What none had found came or left behind the counts, and moves the stock.
#pragma once

#include "admin/years/CarriedCodes.h"
#include "toolkit/values/Amount.h"

#include <map>

using Quantities = std::map<QString, std::map<QString, Amount>>;  // by item and store

class CountedOpening {
public:
    explicit CountedOpening(const NextYear& next);  // before the opening stock is renewed

    void tellCounts(const CarriedCodes& codes);  // once it is, but not yet the notes

private:
    const NextYear m_next;
    const Quantities m_before;
};

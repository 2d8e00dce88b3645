// Corrects stock counts of the new year after a late correction in the old one has changed the opening stock. If a
// count had already found that change as a surplus or shortage, its difference is adjusted, lest the change count
// twice.
#pragma once

#include "admin/years/CarriedCodes.h"
#include "toolkit/values/Amount.h"

#include <map>

using Quantities = std::map<QString, std::map<QString, Amount>>;  // quantities by item and store

class CountedOpening {
public:
    explicit CountedOpening(const NextYear& next);  // notes the opening stock; must be created before that is renewed

    void tellCounts(const CarriedCodes& codes);  // adjusts the counts; must come before unbilled goods are carried

private:
    const NextYear m_next;
    const Quantities m_before;
};

// Stock counts that the new year made before a mistake of the old year was corrected. The correction changes the
// opening stock. If a count had found the change as a surplus or shortage, the goods lay on the shelf like that
// already, and the count's difference is corrected. A change that no count had found moves the stock.
#pragma once

#include "admin/years/CarriedCodes.h"
#include "toolkit/values/Amount.h"

#include <map>

using Quantities = std::map<QString, std::map<QString, Amount>>;  // quantities by item and store

class CountedOpening {
public:
    explicit CountedOpening(const NextYear& next);  // created before the opening stock is renewed

    void tellCounts(const CarriedCodes& codes);  // called before the delivery notes are carried

private:
    const NextYear m_next;
    const Quantities m_before;
};

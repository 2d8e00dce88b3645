// Goods of one group are services: they are never in stock, and what is bought of them is a cost of its day. The
// trigger flagchange keeps the quantities that they are stored with out of the stock. Statements ask the view Services.
#pragma once

#include "catalog/Options.h"

inline bool isService(QStringView item) {
    const QString group = optionText(u"ServiceGroup");
    return !group.isEmpty() && item.startsWith(group);
}

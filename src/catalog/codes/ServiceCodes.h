// Goods whose code begins with 99 are services: they are never in stock, and what is bought of them is a cost of its
// day. The trigger flagchange keeps the quantities that they are stored with out of the stock.
#pragma once

#include <QStringView>

inline bool isService(QStringView item) {
    return item.startsWith(u"99");
}

#pragma once

#include <QString>

// The first start gave the shop's name to its books, too, and windows and the list of companies show it from there. So
// they follow the option, unless the open books got a name of their own.
void followShopName(const QString& before);

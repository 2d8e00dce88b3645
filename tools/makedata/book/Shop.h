// The people and goods of the business year, with what they owe and what lies on the shelf.
#pragma once

#include "Random.h"
#include "sqlserver/Connection.h"

#include <QString>

#include <vector>

struct Party {
    QString code, name;
    qint64 owesUs = 0;  // below 0: we owe
};

struct Item {
    QString code, name, unit;
    qint64 cost = 0, price = 0;
    int stock = 0, shelf = 0;  // shelf: what a purchase fills up to
};

struct Shop {
    std::vector<Party> customers, suppliers;
    std::vector<Item> items;

    Shop(Random& random, int voucherLines, int itemCount);  // 0 items: as many as suit the lines
    void write(sqlserver::Connection& connection) const;
};

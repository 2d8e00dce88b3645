// The next free code in the group of services, to which an item is moved that never comes into stock.
#pragma once

#include <QString>

QString freeServiceCode();  // "" if the shop has no such group, or it is full

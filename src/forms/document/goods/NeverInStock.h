// Work, dishes and own supplies that somebody has entered as goods. Each sale asks about their stock, until they become
// services.
#pragma once

#include <QStringList>

// Tells how to turn the items into services, as a part of a question or refusal about their stock. "": all of them have
// come into stock at some time, or the shop has no group of services.
QString wayToServices(const QStringList& items);

// Goods that never come into stock, such as work or dishes. Sales ask about their stock until they are moved to the
// services.
#pragma once

#include <QStringList>

// Tells how to turn the items into services, as a part of a question or refusal about their stock. "": all of them have
// come into stock at some time, or the shop has no group of services.
QString wayToServices(const QStringList& items);

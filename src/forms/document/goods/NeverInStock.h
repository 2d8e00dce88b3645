// Goods that never come into stock, such as work or dishes. Sales find their stock short until the user moves them to
// the group of services.
#pragma once

#include <QStringList>

// Sentence on how to move the items to the services, for a question or refusal about their stock. "": nothing to tell,
// as when all of them came into stock in these books, or the shop has no group of services.
QString wayToServices(const QStringList& items);

// Work, dishes and own supplies that somebody has made as goods: each sale asks about their stock, until they are
// services.
#pragma once

#include <QStringList>

// How to end that, behind a question or refusal; "" if all of the items have come in at some time.
QString wayToServices(const QStringList& items);

// Earlier programs kept services in stock and carried them over. They are in no stock any more, so an opening stock
// that still holds them shows a loss, until the opening is carried over again.
#pragma once

#include <QString>

// Tells a supervisor once, of the open books; true: he wants it done, with "New fiscal year" in last year's.
bool tellOfCarriedServices(bool canCarryAgain);

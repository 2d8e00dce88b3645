// Opening stocks that still hold services. Earlier programs kept services in stock and carried them over. Today no
// stock has services, so such an opening shows a loss until it is carried over again.
#pragma once

#include <QString>

// Tells a supervisor once, of the open books; true: he wants it done, with "New fiscal year" in last year's.
bool tellOfCarriedServices(bool canCarryAgain);

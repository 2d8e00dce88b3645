// Opening stocks that still hold services. Earlier programs kept services in stock and carried them over. Today no
// stock has services, so such an opening shows a loss until it is carried over again.
#pragma once

#include <QString>

// Tells a supervisor once if the open books have such an opening. True: he wants it carried over again, by "New fiscal
// year" in the last year's books.
bool tellOfCarriedServices(bool canCarryAgain);

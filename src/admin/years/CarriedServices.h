// Opening stocks that still hold services, since earlier versions kept services in stock. Today services aren't stock,
// so such an opening shows a loss until it is carried over again.
#pragma once

#include <QString>

// Tells a supervisor if the open books' opening stock holds services. With `canCarryAgain` he may have the opening
// carried over again at once. True: he wants that.
bool tellOfCarriedServices(bool canCarryAgain);

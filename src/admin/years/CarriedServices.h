// Opening stocks that still hold services, since earlier versions kept services in stock. Today services aren't stock,
// so such an opening shows a loss until it is carried over again.
#pragma once

#include <QString>

// Tells a supervisor, mostly only once, if an opening stock with services was carried into the open books. With
// `canCarryAgain` he may have the opening carried over again at once. True: he wants that.
bool tellOfCarriedServices(bool canCarryAgain);

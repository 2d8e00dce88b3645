// Enter has ended a row one cell early. Whoever is used to pressing it once for each cell does so once more: that does
// nothing.
#pragma once

struct SpareEnter {  // of the window's state
    bool isDue = false;
};

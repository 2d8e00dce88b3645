// A search box takes rows out of a list. A save sees only the rows on show, so it would lose those or their changes.
#pragma once

#include "actions/Call.h"

enum class NeededRows { All, Changed };  // a tick is a change

class NarrowingWindow {
public:
    virtual ~NarrowingWindow() = default;
    virtual bool keepsAside(NeededRows rows) const = 0;
};

// False: the user was told, and the script is stopped.
bool showsRows(const Call& call, NeededRows rows);

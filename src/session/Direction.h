// The side from which the session's language is read. A single text has a direction of its own: readingDirection().
#pragma once

#include "session/Session.h"

inline bool readsFromLeft() {
    return session().BiDiModeText == u"LeftToRight";
}

inline Qt::LayoutDirection sessionDirection() {
    return readsFromLeft() ? Qt::LeftToRight : Qt::RightToLeft;
}

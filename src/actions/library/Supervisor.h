// Functions that replace or empty the books run from menus too, where no definition's rights guard them.
#pragma once

#include "actions/engines/messages/Refusals.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"

// False: the user was told, and the script stops.
inline bool askedBySupervisor(const Call& call) {
    if (session().CurrentUserSupervisor != 1) refuse(call, {messageText(messages::noRight)});
    return session().CurrentUserSupervisor == 1;
}

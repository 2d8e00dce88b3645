// First rights on a new definition: the group of users may use it, and everybody may see it. A user with rights of his
// own waits until a supervisor opens it to him, unless he made it. A copy takes over its original's rights.
#pragma once

#include "sqlserver/Connection.h"

void giveFirstRights(sqlserver::Connection& main, int objectId, int original = 0);

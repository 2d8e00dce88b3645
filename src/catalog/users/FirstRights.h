// The rights that a new definition begins with: the group of users may use it, everybody may see it. Who has rights of
// his own waits until a supervisor opens it to him, unless he made it. A copy has its original's rights.
#pragma once

#include "sqlserver/Connection.h"

void giveFirstRights(sqlserver::Connection& main, int objectId, int original = 0);

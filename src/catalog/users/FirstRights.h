// The rights that a new definition begins with: the group of users may use it, everybody may see it. A copy also has
// the rights that single users have on its original.
#pragma once

#include "sqlserver/Connection.h"

void giveFirstRights(sqlserver::Connection& main, int objectId, int original = 0);

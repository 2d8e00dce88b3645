// Name and password of the owner, for tests and for trying out; a new installation asks for them at its first start.
#pragma once

#include "sqlserver/Server.h"

void setFirstLogin(sqlserver::Server& server, const QString& user, const QString& password);

// Moves the databases of a folder to a SQL Server, where the machines of an office share them.
#pragma once

#include "sqlserver/Server.h"

// With a login of its own for the stations, so that none of them holds the administrator's. Answers the lines that
// their settings.ini needs.
QString fillServer(sqlserver::Server& books, const sqlserver::NetworkAddress& address, const QString& stationPassword);

// Fills a database from its folder: *.rows and *.sql in the order of their names.
#pragma once

#include "sqlserver/Connection.h"

void fillFromFolder(sqlserver::Connection& connection, const QString& folder);

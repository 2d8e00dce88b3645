// Makes a catalog of the embedded server again on another server, which can't attach its file: tables with keys,
// defaults, rows and identity counters, indexes, views, procedures and triggers.
#pragma once

#include "sqlserver/Server.h"

namespace sqlserver {

// The catalogs appear all or not at all. Throws Error, also when the target has one of these names already.
void copyCatalogs(Server& embedded, const QStringList& names, Server& target);

}  // namespace sqlserver

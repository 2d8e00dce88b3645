// Builds the starter databases from the text below data/.
#pragma once

#include "sqlserver/Server.h"

// Throws SourceError. Answers the names of forms that menus open but nobody has written yet.
QStringList buildStarter(sqlserver::Server& server, const QString& textFolder);

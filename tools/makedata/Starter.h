// Builds the starter databases from the text below data/.
#pragma once

#include "sqlserver/Server.h"

// Throws SourceError with file and line for every mistake in the text.
void buildStarter(sqlserver::Server& server, const QString& textFolder);

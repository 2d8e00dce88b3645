// Prepares the database server before anything else: which server the installation names, and on the first run the
// starter databases, copied into the data folder and attached.
#pragma once

#include "sqlserver/Server.h"

#include <QString>

class ServerHost {
public:
    // "" when the embedded server serves this installation; else why it can't: books of another server are named.
    static QString otherServer();
    static QString databaseFolder();

    // First run only. False when no database could be attached; what is missing is written to the log file.
    static QString starterFolder();  // beside the program
    static bool attachStarterDatabases(sqlserver::Server& server, const QString& from = starterFolder());
};

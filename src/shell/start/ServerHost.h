// Prepares the database server before anything else: which server the installation names, and on the first run the
// starter databases, copied into the data folder and attached.
#pragma once

#include "admin/update/BooksUpdate.h"
#include "session/FileLock.h"
#include "sqlserver/Server.h"

#include <QString>

#include <memory>
#include <optional>

class ServerHost {
public:
    // What the marker files and the settings name; nothing when the embedded server serves this installation.
    static std::optional<sqlserver::NetworkAddress> networkServer();
    static QString databaseFolder();

    // A damaged list of the databases (master_data.mdf) is kept under another name and made anew from their files.
    static std::unique_ptr<sqlserver::Server> openDatabases(bool holdsFirstRunLock);

    // Programs that start together on a new folder make its databases one after the other: hold this meanwhile.
    static std::unique_ptr<FileLock> lockFirstRun();

    // First run only. False when a starter database could not be copied, or when there is none: the next start tries
    // again. What is missing is written to the log file.
    static bool attachStarterDatabases(sqlserver::Server& server, const QString& from = starterFolder());
};

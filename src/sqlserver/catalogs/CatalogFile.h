// A connection of its own to the file of a catalog, for work on the whole file. Never open, copy or delete such a file
// in another way while any program may use it: closing it would drop the locks that SQLite holds on it.
#pragma once

#include "sqlserver/Server.h"

struct sqlite3;

namespace sqlserver {

class CatalogFile {
public:
    enum class Missing { Fails, IsCreated };
    CatalogFile(const QString& path, const Settings& settings, Missing missing = Missing::Fails);
    ~CatalogFile();
    CatalogFile(const CatalogFile&) = delete;
    CatalogFile& operator=(const CatalogFile&) = delete;

    void execute(const char* sqliteText);
    QString value(const char* sqliteText);
    void copyFrom(CatalogFile& source);  // reads in one transaction, so that the copy is consistent
    void prepareForUse();                // WAL, and the table for sources
    bool isEmpty();

    // Beside the data file: NAME_data.mdf has NAME_log.ldf.
    static QString logPath(const QString& path);
    // Deletes the file if no program uses it, otherwise empties it and leaves it to the next catalog of the name.
    static void remove(const QString& path, const Settings& settings);
    static bool isOpenElsewhere(const QString& path);  // in another program

    // New files carry this name until they are complete. Only the program that makes the file may remove it, or the
    // next one that wants to make it.
    static QString unfinished(const QString& path) { return path + QStringLiteral(".part"); }
    static void removeUnfinished(const QString& path);

private:
    [[noreturn]] void fail(int code) const;

    sqlite3* m_database = nullptr;
};

}  // namespace sqlserver

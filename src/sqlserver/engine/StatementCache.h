// Prepared statements by their text. A text that is running already is prepared a second time, for this once.
#pragma once

#include "sqlserver/engine/Engine.h"

#include <list>

namespace sqlserver {

struct PreparedStatement {
    QString text;
    sqlite3_stmt* handle = nullptr;
    bool running = false;
    bool cached = true;
    bool changesSchema = false;
    std::optional<ResultShape> shape;  // as SQLite describes the columns
};

class StatementCache {
public:
    explicit StatementCache(sqlite3* database) : m_database(database) {}
    ~StatementCache() { clear(); }

    PreparedStatement* take(const QString& text);
    void giveBack(PreparedStatement* statement);
    void clear();  // drops the statements that aren't running

private:
    using Statements = std::list<PreparedStatement>;  // the last used first
    void dropOldest();

    sqlite3* m_database;
    Statements m_statements;
    QHash<QString, Statements::iterator> m_byText;
};

}  // namespace sqlserver

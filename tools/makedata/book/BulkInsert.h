// Collects rows of one table and writes many with one statement.
#pragma once

#include "sqlserver/Connection.h"

class BulkInsert {
public:
    // The first column is the table's numbering where `numbered` is set; the rows bring their own numbers.
    BulkInsert(sqlserver::Connection& connection, const QString& table, const QString& columns, bool numbered = true);

    BulkInsert& add(qint64 number);
    BulkInsert& add(const QString& text);
    BulkInsert& addNull();
    void endRow();
    void flush();

private:
    sqlserver::Connection& m_connection;
    QString m_begin, m_numbering, m_rows;
    int m_count = 0;
    bool m_rowOpen = false;

    void separate();
};

/*
 * Gathers rows as the text of one INSERT and sends it whenever enough have come together. Values
 * go by position, so each row needs its add calls in the order of the column list, then endRow.
 * The destructor sends nothing: callers must flush at the end.
 */
#include "BulkInsert.h"

#include "sqlserver/Server.h"

namespace {
constexpr int rowsOfStatement = 5;
}

BulkInsert::BulkInsert(sqlserver::Connection& connection, const QString& table, const QString& columns, bool numbered)
    : m_connection(connection), m_begin(QStringLiteral("INSERT INTO %1 (%2) VALUES ").arg(table, columns)) {
    if (!numbered) return;
    m_numbering = QStringLiteral("SET IDENTITY_INSERT %1 ").arg(table);
}

// Two rows, of 1 and 2 and of 3, become (1,2),(3).
void BulkInsert::separate() {
    if (m_rowOpen)
        m_rows += QLatin1Char(',');
    else
        m_rows += m_count > 0 ? QLatin1String(",(") : QLatin1String("(");
    m_rowOpen = true;
}

BulkInsert& BulkInsert::add(qint64 number) {
    separate();
    m_rows += QString::number(number);
    return *this;
}

BulkInsert& BulkInsert::add(const QString& text) {
    separate();
    m_rows += sqlserver::unicodeLiteral(text);
    return *this;
}

BulkInsert& BulkInsert::addNull() {
    separate();
    m_rows += QLatin1String("NULL");
    return *this;
}

void BulkInsert::endRow() {
    m_rows += QLatin1Char(')');
    m_rowOpen = false;
    if (++m_count == rowsOfStatement) flush();
}

void BulkInsert::flush() {
    if (m_count == 0) return;
    // By itself the statement is known to the server from the second time on.
    if (!m_numbering.isEmpty()) m_connection.run(m_numbering + QStringLiteral("ON"));
    m_connection.run(m_begin + m_rows);
    // SQL Server allows this setting for one table per session at a time, so it can't stay on
    // between statements.
    if (!m_numbering.isEmpty()) m_connection.run(m_numbering + QStringLiteral("OFF"));
    m_rows.clear();
    m_count = 0;
}

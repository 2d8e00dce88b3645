#include "BulkInsert.h"

#include "sqlserver/Server.h"

namespace {
constexpr int rowsOfStatement = 50;
}

BulkInsert::BulkInsert(sqlserver::Connection& connection, const QString& table, const QString& columns, bool numbered)
    : m_connection(connection), m_begin(QStringLiteral("INSERT INTO %1 (%2) VALUES ").arg(table, columns)) {
    if (!numbered) return;
    m_begin.prepend(QStringLiteral("SET IDENTITY_INSERT %1 ON ").arg(table));
    m_end = QStringLiteral(" SET IDENTITY_INSERT %1 OFF").arg(table);
}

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

void BulkInsert::endRow() {
    m_rows += QLatin1Char(')');
    m_rowOpen = false;
    if (++m_count == rowsOfStatement) flush();
}

void BulkInsert::flush() {
    if (m_count > 0) m_connection.run(m_begin + m_rows + m_end);
    m_rows.clear();
    m_count = 0;
}

#include "TableWriter.h"

#include "sqlserver/Server.h"

#include <QRegularExpression>

using sqlserver::identifier;
using sqlserver::unicodeLiteral;

TableWriter::TableWriter(sqlserver::Connection& connection, const QString& table, const Place& place)
    : m_connection(connection), m_table(table) {
    try {
        const auto none = connection.select(QStringLiteral("SELECT * FROM %1 WHERE 1=2").arg(identifier(table)));
        for (int i = 0; i < none.columnCount(); ++i) {
            m_columns.emplace(none.column(i).name, none.column(i));
            if (none.column(i).identity) m_identity = none.column(i).name;
        }
    } catch (const sqlserver::Error& error) {
        throw SourceError(place, error.message());
    }
}

bool TableWriter::hasColumn(const QString& column) const {
    return m_columns.count(column) > 0;
}

bool TableWriter::isEvent(const QString& column) const {
    return hasColumn(column + QStringLiteral("P1"));
}

void TableWriter::check(const QString& column, const QString& value, const Place& place) const {
    const auto found = m_columns.find(column);
    if (found == m_columns.end())
        throw SourceError(place, QStringLiteral("%1 has no column \"%2\"").arg(m_table, column));

    static const QRegularExpression length(QStringLiteral(R"(\((\d+)\))"));
    const auto match = length.match(found->second.declaredType);
    if (match.hasMatch() && value.size() > match.captured(1).toInt())
        throw SourceError(place,
                          QStringLiteral("too long for %1, which takes %2 characters").arg(column, match.captured(1)));

    const bool isNumber =
        found->second.type == sqlserver::Type::Integer || found->second.type == sqlserver::Type::Float;
    bool reads = true;
    if (isNumber && !value.isEmpty()) value.toDouble(&reads);
    if (!reads) throw SourceError(place, QStringLiteral("%1 takes a number, not \"%2\"").arg(column, value));
}

void TableWriter::write(const ColumnValues& values, const Place& place) {
    QStringList columns, texts;
    for (const auto& [column, value] : values) {
        check(column, value, place);
        columns << identifier(column);
        texts << unicodeLiteral(value);
    }
    const QString table = identifier(m_table);
    QString statement = QStringLiteral("INSERT INTO %1 (%2) VALUES (%3)")
                            .arg(table, columns.join(QStringLiteral(", ")), texts.join(QStringLiteral(", ")));
    if (const auto number = values.find(m_identity); !m_identity.isEmpty() && number != values.end()) {
        const auto& [row, isFree] = m_numbered.emplace(number->second, place);
        if (!isFree)
            throw SourceError(
                place, QStringLiteral("%1 %2 is taken by %3").arg(m_identity, number->second, row->second.text()));
        statement = QStringLiteral("SET IDENTITY_INSERT %1 ON %2 SET IDENTITY_INSERT %1 OFF").arg(table, statement);
    }
    try {
        m_connection.run(statement);
    } catch (const sqlserver::Error& error) {
        throw SourceError(place, error.message());
    }
}

// Writes single rows into a table and refuses what doesn't fit: an unknown column, a text where a number belongs, a
// text that is too long, a number that another row has. Errors name the line of the source.
#pragma once

#include "SourceText.h"
#include "sqlserver/Connection.h"

#include <QMap>

struct CaseInsensitiveLess {
    bool operator()(const QString& a, const QString& b) const { return a.compare(b, Qt::CaseInsensitive) < 0; }
};
using ColumnValues = std::map<QString, QString, CaseInsensitiveLess>;  // by column name

class TableWriter {
public:
    TableWriter(sqlserver::Connection& connection, const QString& table, const Place& place);

    bool hasColumn(const QString& column) const;
    bool isEvent(const QString& column) const;  // a function name with three parameters in the columns behind it
    void write(const ColumnValues& values, const Place& place);

private:
    sqlserver::Connection& m_connection;
    QString m_table;
    QString m_identity;
    std::map<QString, Place> m_numbered;  // rows that came with a number, by that
    std::map<QString, sqlserver::Column, CaseInsensitiveLess> m_columns;

    void check(const QString& column, const QString& value, const Place& place) const;
};

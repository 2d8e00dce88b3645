// Captions of windows and menus have one column where they are shown; all three languages are kept in a table of their
// own.
#pragma once

#include "../TableWriter.h"

class Captions {
public:
    explicit Captions(sqlserver::Connection& main) : m_rows(main, QStringLiteral("Captions"), {}) {}

    void write(const QString& table, int key, const QStringList& captions, const Place& place) {
        m_rows.write({{QStringLiteral("TableName"), table},
                      {QStringLiteral("RowKey"), QString::number(key)},
                      {QStringLiteral("Farsi"), captions[0]},
                      {QStringLiteral("English"), captions[1]},
                      {QStringLiteral("Arabic"), captions[2]}},
                     place);
    }

private:
    TableWriter m_rows;
};

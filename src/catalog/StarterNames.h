// The starter data are Persian. Books that begin in another language get their accounts, goods, units and store named
// in that one, from the captions "Names" of the main catalog.
#pragma once

#include "sqlserver/Connection.h"

#include <QHash>

class StarterNames {
public:
    explicit StarterNames(sqlserver::Connection& catalog);  // in the language of the session

    QString of(const QString& stored) const;
    void write(sqlserver::Connection& company) const;  // from now on the company's books are kept in that language

private:
    QHash<QString, QString> m_names;

    void write(sqlserver::Connection& company, const QString& table, const QString& key, const QStringList& columns,
               const QString& condition = QStringLiteral("1=1")) const;
};

// The records of one statement on the company, found by the text of a key field: a look-up for every row of a list
// costs one statement. Keys compare as the server compares texts.
#pragma once

#include "toolkit/query/ZyQuery.h"
#include "toolkit/values/Amount.h"

#include <QHash>

class RecordsByKey {
public:
    // Several key fields are written "A,B"; their key is a joinedKey(). Without a connection: the company.
    RecordsByKey(const QString& statement, QStringView keyField, sqlserver::Connection* connection = nullptr);

    // The key's records in the order of the statement; the query stands on each in turn and may edit it.
    template <class Visit>
    void forEach(const QString& key, Visit visit) {
        for (const int number : numbersOf(key)) {
            m_query.setRecNo(number);
            visit(m_query);
        }
    }
    const TZyQuery* first(const QString& key);            // null: no record has the key
    QString text(const QString& key, QStringView field);  // from the key's first record; "": no record has the key
    Amount amount(const QString& key, QStringView field);

private:
    QList<int> numbersOf(const QString& key) const;

    TZyQuery m_query;
    QHash<QString, QList<int>> m_numbers;
};

QString joinedKey(QStringList parts);

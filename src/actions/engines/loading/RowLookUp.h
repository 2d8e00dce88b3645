// Finds the records of another table for all rows of a grid, by a key column, in a single statement. The statement
// names a few keys; for many keys it reads the whole table.
#pragma once

#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/Column.h"

struct LookUp {  // all texts are SQL, from a definition or the program
    QString table, keyField, fields;
    QString condition = {}, order = {};
    bool numericKey = false;                      // "007" also finds 7, and a key that is no number nothing
    sqlserver::Connection* connection = nullptr;  // null: the company
    bool grouped = false;                         // the fields are sums and the like: one record a key
    bool findsKeyless = false;                    // a row without a key has the records without one, else none
};

class RowLookUp {
public:
    RowLookUp(const GridTable& rows, const Column& key, const LookUp& lookUp);

    const TZyQuery* first(int row);  // null: there is none
    template <class Visit>
    void forEach(int row, Visit visit) {
        if (const auto key = keyOf(row)) m_records.forEach(*key, visit);
    }

private:
    std::optional<QString> keyOf(int row);

    Column m_key;
    bool m_numericKey, m_findsKeyless;
    RecordsByKey m_records;
};

// The fields of each row's first record into the columns of their names; a row without a record stays as it is.
void copyLookedUpFields(GridTable& rows, const Column& key, LookUp lookUp, const QStringList& fields);

QString conditionOrAll(const QString& condition);  // "1=1" for an empty one

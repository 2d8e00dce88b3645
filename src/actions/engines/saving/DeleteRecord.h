// Deleting the stored record of the row under the cursor.
#pragma once

#include "actions/Call.h"

struct Deletion {
    QString storedField = {};  // field that holds the key; empty: the key column's field
    QString secondTable = {};  // table that loses its records with the key, too
};

// Tests the right and asks; then the record goes, and its row. A row without a key stays. False: nothing was deleted.
bool deleteCurrentRecord(const Call& call, const QString& table, const QString& keyColumn, const Deletion& how = {});

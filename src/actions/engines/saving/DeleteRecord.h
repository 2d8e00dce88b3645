// Deleting the stored record of the row under the cursor.
#pragma once

#include "actions/Call.h"

struct Deletion {
    QString storedField = {};  // that holds the key; empty: the column's own
    QString secondTable = {};  // loses its records with that key, too
};

// Tests the right and asks; then the record goes, and its row. A row without a key stays. False: nothing was deleted.
bool deleteCurrentRecord(const Call& call, const QString& table, const QString& keyColumn, const Deletion& how = {});

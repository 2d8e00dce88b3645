// Functions that fill a column of a record which may have the column already, for example from a posting rule.
// AddItem() would add the column a second time.
#pragma once

#include "toolkit/query/DualList.h"

inline void setItem(TDualList& record, const QString& name, const QString& value, TFieldType type = ftString) {
    if (TDualItem* item = record.ItemByName(name))
        item->Value = value;
    else
        record.AddItem(name, value, type);
}

inline void addMissingItem(TDualList& record, const QString& name, const QString& value, TFieldType type = ftString) {
    if (!record.ItemByName(name)) record.AddItem(name, value, type);
}

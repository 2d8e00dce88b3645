// Functions for a column that a record may have already, for example from a posting rule. setItem() then replaces the
// value, addMissingItem() keeps the old one. AddItem() would add the column a second time.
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

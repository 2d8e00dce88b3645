// Setting a value in a record whether or not it has the item: most columns of a voucher line may come from a posting
// rule, and a column must never stand in a record twice.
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

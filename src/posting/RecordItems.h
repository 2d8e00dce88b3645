// Values of a record are set without adding a column twice: a posting rule may have filled the column of a voucher line
// already.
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

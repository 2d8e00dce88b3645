// The header fields of one record: columns that keep their own values. Field names are found with their exact case.
#pragma once

#include "toolkit/table/GridTable.h"

class TZyColumnList : public GridTable {
public:
    TZyColumnList() : GridTable(TableKind::ColumnList) {}

    TZyColumn& AddItem(const QString& title, const QString& fieldName, const QString& value, TVelmoraEditorType type,
                       TVelmoraEditorModel model = EmNone);
    void ClearValues() { ClearAll(); }
    void FillData(TZyQuery& query, bool readOnly) { FillGrid(query, readOnly); }
    QString ItemByField(QStringView fieldName) const { return GetByField(fieldName, 0); }
    void setItemByField(QStringView fieldName, const QString& value) { SetByField(fieldName, 0, value); }
    using GridTable::ToDualList;
    TDualList ToDualList(bool calculated) const { return GridTable::ToDualList(0, calculated); }
};

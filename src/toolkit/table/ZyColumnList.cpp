/*
 * Adds a header field and returns the list's own column, so that the caller can set further
 * properties on it.
 */
#include "toolkit/table/ZyColumnList.h"

TZyColumn& TZyColumnList::AddItem(const QString& title, const QString& fieldName, const QString& value,
                                  TVelmoraEditorType type, TVelmoraEditorModel model) {
    TZyColumn& column = addColumn();
    column.Title = title;
    column.FieldName = fieldName;
    column.ColumnType = type;
    column.ColumnModel = model;
    column.setValue(value);
    return column;
}

// Dialogs that edit more than a line: pictures, long texts and media of one cell, or all fields of one record. They
// stand above this folder and install themselves here; until then cells and records keep their values.
#pragma once

#include "toolkit/table/ZyColumnList.h"

enum class CellDetail { OneValue, TenPictures, TenFiles };
void installCellDetail(CellDetail kind, TEventEdit editor);
TEventEdit cellDetailEditor(CellDetail kind);  // for a column's OnButtonClick

// Shows the columns as one editable record. True: confirmed, the values are in the columns.
using RecordEditor = std::function<bool(const QString& caption, TZyColumnList& record, TFormMode mode)>;
void installRecordEditor(RecordEditor editor);
bool editRecord(const QString& caption, TZyColumnList& record, TFormMode mode);

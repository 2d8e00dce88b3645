// The installed dialogs. Columns ask at the moment of the click, so the order of installing doesn't matter.
#include "formbuilder/editors/DataDialogs.h"

#include <array>

namespace {
std::array<TEventEdit, 3> cellEditors;
RecordEditor recordEditor;
}  // namespace

void installCellDetail(CellDetail kind, TEventEdit editor) {
    cellEditors[size_t(kind)] = std::move(editor);
}

TEventEdit cellDetailEditor(CellDetail kind) {
    return [kind](TZyColumn& column, int col, int row) {
        const TEventEdit& editor = cellEditors[size_t(kind)];
        return editor ? editor(column, col, row) : column.Value();
    };
}

void installRecordEditor(RecordEditor editor) {
    recordEditor = std::move(editor);
}

bool editRecord(const QString& caption, TZyColumnList& record, TFormMode mode) {
    return recordEditor && recordEditor(caption, record, mode);
}

/*
 * Chooses and runs the editor for a grid cell, and writes its result back. Editors answer an
 * optional text in which nothing means cancelled, and all of them leave the cell alone; store() is
 * the one place that changes it. Files go to the attachment window, as one joined text or spread
 * over neighbouring columns, and other values to a list, a record of one line or a note.
 * installDetailEditors() must run before the rest of the program can reach these through
 * services().
 */
#include "dialogs/details/CellDetails.h"

#include "dialogs/ChoiceWindow.h"
#include "dialogs/details/AttachmentWindow.h"
#include "dialogs/details/GetRow.h"
#include "dialogs/prompts/Note.h"
#include "session/Services.h"
#include "toolkit/table/PickItems.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/TypingRules.h"

#include <QApplication>

namespace {

constexpr int slotCount = 10;
constexpr QChar joint = u'^';

// The column or the whole table can forbid changes; a row's own lock counts just in a record grid
// and for a column whose RowTops() is 0. A column without a table is judged by its own flag.
bool isFixed(const TZyColumn& column, int row) {
    const GridTable* table = column.Grid();
    if (column.ReadOnly || (table && table->Readonly)) return true;
    const bool inRow = table && table->kind() == TableKind::RecordGrid && column.RowTops() == 0;
    return inRow && (table->isLocked(row) || !table->rowState(row).CanEdit);
}

std::optional<QStringList> editFiles(const TZyColumn& column, int row, Attachable takes, const QStringList& paths) {
    const AttachmentWindow::Rule rule{
        .takes = takes, .title = column.Title, .fileName = column.FieldName, .readOnly = isFixed(column, row)};
    return AttachmentWindow(rule, paths).edit();
}

// Empty slots between full ones keep their places; those at the end are left out.
std::optional<QString> editJoined(const TZyColumn& column, int row, Attachable takes, int leastSlots) {
    // "a^^b" gives three slots with the middle one empty, and a least count of ten adds seven.
    // Since the empty end is cut off again below, confirming without a change gives "a^^b" and
    // store() writes nothing. An empty cell still splits into one empty slot.
    QStringList paths = column.ValueRow(row).split(joint);
    while (paths.size() < leastSlots) paths << QString();
    auto edited = editFiles(column, row, takes, paths);
    if (!edited) return {};
    while (!edited->isEmpty() && edited->last().isEmpty()) edited->removeLast();
    return edited->join(joint);
}

std::optional<QString> chooseFromList(const TZyColumn& column, const QString& stored) {
    ChoiceWindow window(column.Title, QStringLiteral("list-ul"), {{column.Title, 320}}, QApplication::activeWindow());
    QList<QStringList> rows;
    for (const QString& line : column.PickList) rows << QStringList{line};
    window.setRows(rows);
    // A stored text that matches no line starts at the first one.
    window.setCurrent(std::max(0, int(itemLike(column.PickList, editorText(column, stored)))));
    // Filled by choose() alone, so closing the window in another way leaves it empty, which means
    // cancelled.
    std::optional<QString> chosen;
    window.choose = [&](int index) {
        chosen = storedText(column, column.PickList.value(index));
        window.accept();
    };
    window.exec();
    return chosen;
}

// As a record of one line, for the typing rules of numbers, dates and times.
std::optional<QString> editTyped(const TZyColumn& column, const QString& stored) {
    TZyColumnList record;
    // The editor works on this copy; the real column is written later by store().
    TZyColumn& line = record.AddItem(column.Title, QStringLiteral("Value"), stored, column.ColumnType);
    line.MaxLength = column.MaxLength;
    if (TFrmGetRow().ShowForm(column.Title, record, FmEditMode) != QDialog::Accepted) return {};
    return line.Value();
}

// The order of the tests decides. Files come first because their window handles fixed cells
// itself. A fixed list, number or date falls through to the note, which is opened for reading, and
// so does a memo with a pick list.
std::optional<QString> editValue(const TZyColumn& column, int row) {
    if (column.ColumnType == EtImage) return editJoined(column, row, Attachable::Pictures, 1);
    if (column.ColumnType == EtMultiMedia) return editJoined(column, row, Attachable::Anything, 1);
    const QString stored = column.ValueRow(row);
    const bool fixed = isFixed(column, row);
    if (!fixed && !column.PickList.isEmpty() && column.ColumnModel != EmMemo) return chooseFromList(column, stored);
    if (!fixed && (typedField(column) || column.isNumber())) return editTyped(column, stored);
    TFrmNote note(nullptr, fixed);
    note.setMostLetters(column.MaxLength);
    return note.ShowForm(column.Title, stored);
}

QString store(TZyColumn& column, int row, const std::optional<QString>& edited) {
    // The same text is no change: confirming without an edit doesn't mark the table as modified.
    if (edited && *edited != column.ValueRow(row)) {
        column.setValueRow(row, *edited);
        if (column.Grid()) column.Grid()->Modify = true;
    }
    return column.ValueRow(row);
}

// Takes the picture columns that follow without a gap, ten at most with the first. With two
// picture columns and then a text behind it, the result is three columns. The first may be of
// another type.
QList<TZyColumn*> slotColumns(TZyColumn& first) {
    QList<TZyColumn*> columns{&first};
    GridTable* table = first.Grid();
    for (int index = first.index() + 1; table && index < table->columnCount() && columns.size() < slotCount; ++index) {
        if (table->column(index).ColumnType != EtImage) break;
        columns << &table->column(index);
    }
    return columns;
}

QString editSlots(TZyColumn& first, int row, Attachable takes) {
    const QList<TZyColumn*> columns = slotColumns(first);
    // A cell that already holds joined paths stays that way even with picture columns behind it,
    // or its text would be taken for a single path.
    if (columns.size() == 1 || first.ValueRow(row).contains(joint))
        return store(first, row, editJoined(first, row, takes, slotCount));
    QStringList paths;
    for (const TZyColumn* column : columns) paths << column->ValueRow(row);
    // The window gives back as many paths as it got, in the same order, so the index fits both
    // lists.
    if (const auto edited = editFiles(first, row, takes, paths))
        for (int index = 0; index < columns.size(); ++index) store(*columns[index], row, edited->at(index));
    return first.ValueRow(row);
}

}  // namespace

// Kinds other than the two with ten slots go to the editor that looks at the column's type.
void installDetailEditors() {
    services().editCell = [](CellDetail kind, TZyColumn& column, int col, int row) {
        if (kind == CellDetail::TenPictures) return TFrmDetail10::ShowDetail(column, col, row);
        if (kind == CellDetail::TenFiles) return TFrmDetail10PDF::ShowDetail(column, col, row);
        return TFrmDetail::ShowDetail(column, col, row);
    };
    services().editRecord = [](const QString& caption, TZyColumnList& record, TFormMode mode) {
        return TFrmGetRow().ShowForm(caption, record, mode) == QDialog::Accepted;
    };
}

QString TFrmDetail::ShowDetail(TZyColumn& column, int, int row) {
    return store(column, row, editValue(column, row));
}

QString TFrmDetail10::ShowDetail(TZyColumn& column, int, int row) {
    return editSlots(column, row, Attachable::Pictures);
}

QString TFrmDetail10PDF::ShowDetail(TZyColumn& column, int, int row) {
    return editSlots(column, row, Attachable::PicturesAndPdf);
}

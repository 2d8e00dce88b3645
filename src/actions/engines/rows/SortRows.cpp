#include "actions/engines/rows/SortRows.h"

#include "actions/engines/rows/LastRow.h"
#include "formbuilder/rows/GridSort.h"
#include "pickers/columns/ColumnOptions.h"
#include "toolkit/values/Texts.h"

namespace {

template <class Dialog>
std::optional<QString> ask(const Call& call) {
    constexpr int confirmed = 1;
    Dialog dialog;
    if (dialog.ShowOption(call.grid(), call.form.ObjectId) != confirmed) return {};
    call.grid().SortKind = 0;  // the titles' arrows tell the truth again
    return dialog.SortSQL.trimmed();
}

bool meansChosen(const QString& text) {
    return text.trimmed() == u"?" || text.trimmed() == u"؟";
}

void sortShownRows(GridTable& grid, const std::vector<int>& columns, Letters letters) {
    if (columns.empty()) return;
    std::vector<int> order = rowsInOrder(grid, columns, letters);
    if (const int last = grid.rowCount() - 1; isUntouched(grid, last))
        std::stable_partition(order.begin(), order.end(), [&](int row) { return row != last; });
    grid.SortKind = 0;
    arrangeWholeRows(grid, order);
}

}  // namespace

std::optional<QString> askOrder(const Call& call, SortDialog dialog) {
    return dialog == SortDialog::OneColumn ? ask<TFrmSortOption>(call) : ask<TFrmSortOptionSp>(call);
}

QString orderFields(const QString& parameter, GridTable& grid) {
    grid.SortKind = meansChosen(parameter) ? 0 : -1;
    if (!meansChosen(parameter)) return parameter;
    std::vector<const TZyColumn*> sorted;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index); column.SortIndex != 0 && column.FieldKind == fkData)
            sorted.push_back(&column);
    // Sorts by exchange: stored forms have columns with equal numbers, and rely on the order that this gives.
    for (auto place = sorted.begin(); place != sorted.end(); ++place)
        for (auto later = place; later != sorted.end(); ++later)
            if ((*later)->SortIndex < (*place)->SortIndex) std::swap(*place, *later);
    QStringList names;
    for (const TZyColumn* column : sorted)
        if (const QString name = column->FieldName.trimmed();
            !name.isEmpty() && !names.contains(name, Qt::CaseInsensitive))
            names << name;
    return names.join(u',');
}

std::vector<int> namedSortColumns(const Call& call, const GridTable& table) {
    constexpr int mostKeys = 4;
    QStringList names = commaItems(call.p1).all().mid(0, mostKeys);
    const bool asChosen = meansChosen(names[0]);
    if (asChosen) {
        names = QStringList(mostKeys);
        for (int index = 1; index < call.grid().columnCount(); ++index)
            if (const TZyColumn& column = call.grid().column(index);
                column.SortIndex >= 1 && column.SortIndex <= mostKeys)
                names[column.SortIndex - 1] = column.FieldName;
    }
    if (names[0].trimmed().isEmpty()) return {};
    std::vector<int> columns;
    for (const QString& name : names) {
        if (name.trimmed().isEmpty()) continue;
        const int shown = asChosen ? -1 : table.nameIndex(name.trimmed());
        columns.push_back(shown > 0 ? shown : table.fieldIndex(name.trimmed()));
    }
    return columns;
}

void sortAsAsked(Call& call, const SortDialog& dialog) {
    const QString fields = askOrder(call, dialog).value_or(QString());
    if (fields.isEmpty()) return;
    GridTable& grid = call.grid();
    std::vector<int> columns;
    for (const QString& field : SplitText(fields, u",")) columns.push_back(grid.fieldIndex(field));
    sortShownRows(grid, columns, Letters::Dictionary);
    grid.placeCursor(grid.currentCol(), 1);
}

void SortGridByFieldType(GridTable& grid, const QString& field) {
    if (const int column = grid.fieldIndex(field); column > 0) sortShownRows(grid, {column}, Letters::Dictionary);
}

void sortAsNamed(Call& call) {
    sortShownRows(call.grid(), namedSortColumns(call, call.grid()), Letters::Code);
}

/*
 * Sorts the rows of a grid by columns that come from a dialog, a given field or the script's
 * parameters. Each way ends in column numbers for sortShownRows, which works out the order and
 * then moves the rows.
 */
#include "actions/engines/SortRows.h"

#include "actions/engines/LastRow.h"
#include "formbuilder/rows/GridSort.h"
#include "pickers/columns/ColumnOptions.h"
#include "toolkit/values/Texts.h"

namespace {

// A dialog that was not confirmed gives no value, which differs from a confirmed but empty choice.
template <class Dialog>
std::optional<QString> ask(const Call& call) {
    constexpr int confirmed = 1;
    Dialog dialog;
    if (dialog.ShowOption(call.grid(), call.form.ObjectId) != confirmed) return {};
    return dialog.SortSQL.trimmed();
}

void sortShownRows(GridTable& grid, const std::vector<int>& columns, Letters letters) {
    if (columns.empty()) return;
    std::vector<int> order = rowsInOrder(grid, columns, letters);
    // The row waiting for typing must stay last. An order of 4, 1, 3, 2 with an untouched row 4
    // becomes 1, 3, 2, 4; the others keep their sequence because the partition is stable.
    if (const int last = grid.rowCount() - 1; isUntouched(grid, last))
        std::stable_partition(order.begin(), order.end(), [&](int row) { return row != last; });
    grid.SortKind = 0;
    arrangeWholeRows(grid, order);
}

}  // namespace

std::optional<QString> askOrder(const Call& call, SortDialog dialog) {
    return dialog == SortDialog::OneColumn ? ask<TFrmSortOption>(call) : ask<TFrmSortOptionSp>(call);
}

std::vector<int> namedSortColumns(const Call& call, const GridTable& table) {
    constexpr int mostKeys = 4;
    QStringList names = commaItems(call.p1).all().mid(0, mostKeys);
    const bool asChosen = names[0].trimmed() == u"?" || names[0].trimmed() == u"؟";
    if (asChosen) {
        // A column with SortIndex 2 goes to the second of four empty slots. If no column has
        // SortIndex 1, the first slot stays empty and no columns are answered.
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
        // Chosen names are fields already. Typed ones are tried as column names first, and as
        // fields when that finds none or column 0.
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

void sortByField(GridTable& grid, const QString& field) {
    if (const int column = grid.fieldIndex(field); column > 0) sortShownRows(grid, {column}, Letters::Dictionary);
}

void sortAsNamed(Call& call) {
    sortShownRows(call.grid(), namedSortColumns(call, call.grid()), Letters::Code);
}

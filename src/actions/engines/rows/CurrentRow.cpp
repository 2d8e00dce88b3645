/*
 * Small steps around a grid's current row: finding a shown row, deleting the row, running its
 * column's exit script, and opening an attachment folder.
 */
#include "actions/engines/rows/CurrentRow.h"

#include "session/Services.h"
#include "session/UserPath.h"
#include "toolkit/table/SelectionProtocol.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QScopedValueRollback>
#include <QUrl>

bool isRowOnShow(const GridTable& grid) {
    return !grid.rowState(grid.currentRow()).Hidden;
}

// Looks downwards from `row` first and then upwards; 0 means that no data row is shown. If rows 4
// and 5 are the last and hidden, 4 gives 3.
int shownRowNear(const GridTable& grid, int row) {
    for (int next = row; next < grid.rowCount(); ++next)
        if (!grid.rowState(next).Hidden) return next;
    while (--row > 0 && grid.rowState(row).Hidden) {
    }
    return std::max(row, 0);
}

void dropCurrentRow(const Call& call) {
    GridTable& grid = call.grid();
    if (!isRowOnShow(grid)) return;
    {
        // Off only while the row is deleted; the block ends before the footer is calculated, so
        // that runs with the old value again.
        const QScopedValueRollback quiet(call.form.ActionActive, false);
        grid.DelRow(grid.currentRow());
    }
    grid.Modify = true;
    grid.CalCulateFooter();
}

TZyColumn* currentColumnWithExitScript(GridTable& grid) {
    TZyColumn* column = grid.ColumnByCol(grid.currentCol());
    return column && column->OnExitColumn && !column->OnExit.EventName.isEmpty() ? column : nullptr;
}

void runExitScript(GridTable& grid, TZyColumn& column) {
    // Read before the script runs, so that its result goes into the row it was called for even if
    // it moves the cursor.
    const int col = grid.currentCol(), row = grid.currentRow();
    // After a change the script has run already.
    const QScopedValueRollback left(leftCell(), std::optional(LeftCell{.before = grid.cell(column.index(), row)}));
    column.ActionName = QStringLiteral("OnExitColumn");
    grid.setCell(column.index(), row, column.OnExitColumn(column, col, row));
}

void showAttachmentFolder(const QString& link) {
    static constexpr Phrase noFolder{u"پوشه \u2066%1\u2069 پیدا نشد", u"There is no folder %1",
                                     u"المجلد \u2066%1\u2069 غير موجود"};
    if (link.isEmpty()) return;
    const QString folder = userPath(link);
    // The message shows the link as it was given, not the path made from it.
    if (!QFileInfo(folder).isDir()) return ShowInfoBox(noFolder.text().arg(link));
    QDesktopServices::openUrl(QUrl::fromLocalFile(folder));
}

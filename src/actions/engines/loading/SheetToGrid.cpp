#include "actions/engines/loading/SheetToGrid.h"

#include "actions/engines/loading/ChooseSheet.h"
#include "actions/engines/loading/KeptRecords.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LeaveCell.h"
#include "catalog/formulas/Formula.h"
#include "pickers/columns/ColumnChoice.h"
#include "session/Services.h"
#include "sheets/GridImport.h"
#include "sheets/SheetReader.h"

namespace {

constexpr Phrase tooNarrow{u"فایل ورودی ناقص می باشد\nدر زمان خروجی اکسل تمام ستون ها باید انتخاب شود ",
                           u"The file is incomplete.\nAll columns must be chosen when it is exported.",
                           u"الملف ناقص.\nيجب اختيار كل الأعمدة عند التصدير."};

void joinLines(QList<QStringList>& sheet) {
    for (QStringList& cells : sheet)
        for (QString& cell : cells)
            cell.remove(QStringLiteral("#$D"), Qt::CaseInsensitive).remove(u'\r').replace(u'\n', u' ');
}

bool take(const Call& call, SheetMatch match, QList<QStringList> sheet) {
    GridTable& grid = call.grid();
    const QStringList titles = sheetTitles(sheet);
    if (match == SheetMatch::ByKey) return updateFromSheet(grid, sheet, call.p2, call.p3);
    if (match == SheetMatch::Aligned) return fillFromSheet(grid, sheet, columnsInOrder(grid, titles));
    joinLines(sheet);
    if (match == SheetMatch::ByPosition) return fillFromSheet(grid, sheet, columnsByPosition(grid, int(titles.size())));
    if (titles.size() < sheetColumns(grid).size()) {
        ShowInfoBox(tooNarrow);
        return false;
    }
    return fillFromSheet(grid, sheet, columnsByTitle(grid, titles));
}

// Where the user can't type a row's amount, it follows quantity and price. A sheet has the one from before somebody
// changed these in it, or none.
void workOutAmounts(GridTable& grid) {
    const Column count = Column::byField(grid, u"FCount"), price = Column::byField(grid, u"Fi"),
                 amount = Column::byField(grid, u"Price");
    if (!count.exists() || !price.exists() || !amount.exists() || !grid.column(amount.index()).ReadOnly) return;
    const int column = grid.currentCol(), row = grid.currentRow();
    for (const int each : grid.dataRows())
        if (amount.amount(each) != asInvoiced(count.amount(each) * price.amount(each)))
            leaveCell(grid, price.index(), each);
    grid.placeCursor(column, row);
}

}  // namespace

void importSheet(Call& call, const SheetMatch& match) {
    GridTable& grid = call.grid();
    if (call.window.CanViewOnly && !mayChange(call, Right::Edit)) return;
    const QString file =
        chooseSheet(call, {.subfolders = match != SheetMatch::ByKey, .amongExports = match == SheetMatch::ByTitle});
    if (file.isEmpty()) return;
    const bool hasRecords = match == SheetMatch::ByTitle && overlap(call.window.profile(), In::Entries);
    const std::optional<KeptRecords> records = hasRecords ? std::optional<KeptRecords>(grid) : std::nullopt;
    if (!take(call, match, readSheet(file, 1))) return;
    if (records) records->giveBack();
    grid.CalCulateFooter();
    workOutAmounts(grid);
}

#include "forms/document/goods/RowOfItem.h"

#include "actions/engines/rows/Column.h"
#include "catalog/DocumentKinds.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/goods/Weighing.h"

namespace {

// As typed into columns of this document: a sale knows no batches, and other papers keep other things there.
bool namesBatch(GridTable& grid, int row) {
    return std::ranges::any_of(std::array{u"FC7", u"FC8"}, [&](const char16_t* field) {
        const Column column = Column::byField(grid, field);
        if (!column.exists() || column.text(row).isEmpty()) return false;
        const TZyColumn& typed = grid.column(column.index());
        return typed.Visible() && !typed.ReadOnly;
    });
}

}  // namespace

// To themselves have their row: what was weighed, unless it still waits for its weight, pieces with a number, goods
// that name their batch or expiry date, those that are given away, and those of another store than the usual one. At
// the counter so has a piece whose price was changed, such as a dented tin; an invoice's price was agreed for all. On a
// supplier's bill scans add only to scans: what was typed, fetched or stored is a finished line, and free goods or a
// second price come behind it.
int rowOfItem(const DocumentCall& call, const Column& item, const QString& code) {
    GridTable& grid = call.grid();
    const bool isQuickSale = call.profile.goods != GoodsPicker::None, isBill = isInvoice(call.form, purchaseKind);
    if (code.isEmpty()) return 0;
    const bool isBag = isQuickSale && isWeighed(code);
    const std::optional<UnitScan> scan = unitScanOf(grid);
    const Column count = Column::byField(grid, u"FCount"), price = Column::byField(grid, u"Fi"),
                 listed = Column::byField(grid, u"FiList"), store = Column::byField(grid, u"AnbarColCode"),
                 serial = Column::byField(grid, scan ? scan->field : QString());
    // A count keeps its header's store in each row, and shows none.
    const bool hasStores =
        store.exists() && (grid.column(store.index()).Visible() || !grid.column(store.index()).Default.isEmpty());
    const QString usualStore = hasStores ? grid.column(store.index()).Default.trimmed() : QString();
    int row = grid.rowCount() - 1;
    const auto takesMore = [&] {
        const bool isGift = !price.text(row).isEmpty() && price.amount(row).isZero();
        const bool isRepriced = isQuickSale && !listed.amount(row).isZero() && price.amount(row) != listed.amount(row);
        const bool isElsewhere = hasStores && store.text(row) != usualStore;
        const bool isFinished = isBill && !call.state.scannedRows.contains(grid.rowId(row));
        if ((isBag && !count.text(row).isEmpty()) || isFinished || namesBatch(grid, row)) return false;
        return item.text(row) == code && !isGift && !isRepriced && !isElsewhere && serial.text(row).isEmpty();
    };
    while (row > 0 && !takesMore()) --row;
    return row;
}

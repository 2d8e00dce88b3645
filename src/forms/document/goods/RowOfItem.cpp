#include "forms/document/goods/RowOfItem.h"

#include "actions/engines/rows/Column.h"
#include "catalog/DocumentKinds.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/document/NextParty.h"
#include "forms/document/goods/Weighing.h"

namespace {

// Batch or expiry date (FC7, FC8) stands in the row. Only cells that the user can type in count, since other papers
// keep other things in these columns.
bool namesBatch(GridTable& grid, int row) {
    return std::ranges::any_of(std::array{u"FC7", u"FC8"}, [&](const char16_t* field) {
        const Column column = Column::byField(grid, field);
        if (!column.exists() || column.text(row).isEmpty()) return false;
        const TZyColumn& typed = grid.column(column.index());
        return typed.Visible() && !typed.ReadOnly;
    });
}

}  // namespace

// Finds the last row that can take one more piece of the item. Pieces that differ get a row of their own: those with a
// serial number, batch or expiry date, free ones, and those from an unusual store. At the counter, so do weighed goods
// and pieces with a changed price, such as a dented tin.
//
// On a supplier's bill, scans add only to scanned rows. Typed ones are finished, and free goods or a second price
// follow in new rows.
int rowOfItem(const DocumentCall& call, const Column& item, const QString& code) {
    GridTable& grid = call.grid();
    const bool isQuickSale = call.profile.goods != GoodsPicker::None, isBill = isInvoice(call.form, purchaseKind);
    if (code.isEmpty()) return 0;
    const bool isBag = isQuickSale && isWeighed(code);
    const std::optional<UnitScan> scan = unitScanOf(grid);
    const Column count = Column::byField(grid, u"FCount"), price = Column::byField(grid, u"Fi"),
                 listed = Column::byField(grid, u"FiList"), store = Column::byField(grid, u"AnbarColCode"),
                 serial = Column::byField(grid, scan ? scan->field : QString());
    // Rows of a count keep their header's store without showing it, so there stores aren't compared.
    const bool hasStores =
        store.exists() && (grid.column(store.index()).Visible() || !grid.column(store.index()).Default.isEmpty());
    const QString usualStore = hasStores ? grid.column(store.index()).Default.trimmed() : QString();
    // Behind another party's name, the goods are perhaps the next paper's.
    const bool mayBeNext = hasParty(call.form) && mayBeFollowed(call) && enteredParty(call);
    int row = grid.rowCount() - 1;
    const auto takesMore = [&] {
        const bool isGift = !price.text(row).isEmpty() && price.amount(row).isZero();
        const bool isRepriced = isQuickSale && !listed.amount(row).isZero() && price.amount(row) != listed.amount(row);
        const bool isElsewhere = hasStores && store.text(row) != usualStore;
        const bool isFinished = isBill && !call.state.scannedRows.contains(grid.rowId(row));
        if (mayBeNext && !call.state.storedRows.isNew(grid, row)) return false;
        if ((isBag && !count.text(row).isEmpty()) || isFinished || namesBatch(grid, row)) return false;
        return item.text(row) == code && !isGift && !isRepriced && !isElsewhere && serial.text(row).isEmpty();
    };
    while (row > 0 && !takesMore()) --row;
    return row;
}

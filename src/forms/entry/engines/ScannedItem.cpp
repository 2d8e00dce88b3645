/*
 * Tells a scan from ordinary typing and acts on it in a grid of goods. takeScan() first decides
 * whether the keys are a scan at all; up to that point it changes nothing and can answer false.
 * After that it restores the cell, looks the barcode up, and either goes to the item's row, begins
 * a new row, or reports that the item is missing.
 */
#include "forms/entry/engines/ScannedItem.h"

#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LeaveCell.h"
#include "catalog/ItemBarcodes.h"
#include "forms/frame/ScannedText.h"
#include "forms/frame/Typist.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase noItem{u"هیچ کالایی با بارکد %1 در این پنجره نیست",
                        u"There is no item with the barcode %1 in this window",
                        u"لا يوجد في هذه النافذة صنف بالباركود %1"};

bool showRowOf(const EntryCall& call, const Column& item, const QString& code) {
    GridTable& grid = call.grid();
    for (const int row : grid.dataRows())
        if (item.text(row) == code) return goToCellBehind(grid, 0, row), true;
    return false;
}

void beginRowWith(const EntryCall& call, const Column& item, const QString& barcode) {
    GridTable& grid = call.grid();
    // If no new row can be begun, the scan is dropped, so that it doesn't overwrite the item of
    // the current row.
    if (!call.entry.typist().goToNewRow()) return;
    typeInto(grid, item.index(), grid.currentRow(), barcode);
    goToCellBehind(grid, grid.currentCol(), grid.currentRow());
}

}  // namespace

bool takeScan(const EntryCall& call, const TZyColumn* column, const QString& keys) {
    GridTable& grid = call.grid();
    const QString given = sameName(call.form.BaseTable.trimmed(), u"Material") ? "MaterialCode" : "";
    // An empty count column later means that the goods are given: the scan then seeks a row and
    // adds none.
    const ScanColumns goods = scanColumnsOf(grid).value_or(ScanColumns{given, {}});  // given ones have no code to type
    const Column item = Column::byField(grid, goods.item);
    if (!item.exists() || (column && (column->Grid() != &grid || !leftCell() || roleOf(*column).findsGoods)))
        return false;

    const ScannedText typed(grid, goods, column, keys);
    QString scan = typed.barcode();
    const bool isText = column && !column->isNumber();  // a barcode that a new item gets, for one
    // The order matters: a known barcode, then an unknown one, then a code on a label. In a text
    // column an unknown barcode isn't reported; unless a label code is found, it stays there as
    // text.
    const QString unknown = scan.isEmpty() && !isText ? typed.unknownBarcode(false) : QString();
    if (scan.isEmpty() && unknown.isEmpty()) scan = typed.codeOnLabel(false);
    if (scan.isEmpty() && unknown.isEmpty()) return false;
    const QString typedBefore = typed.typedBefore(scan);

    // The cell gets back what it held before the keys came. Only then is the part typed ahead of
    // the scan entered again, as ordinary typing.
    if (column) grid.setCell(column->index(), grid.currentRow(), leftCell()->before);
    if (TableFace* face = grid.face()) face->closeEditor(false);  // the next key begins a new entry
    typedKeys() = {.text = {}, .taken = column != nullptr};
    if (!typedBefore.isEmpty()) typeInto(grid, column->index(), grid.currentRow(), typedBefore);
    const TZyQuery items = itemsWithBarcode(scan);
    // Bags are looked up only if no item has the barcode. The bag's item then takes the place of
    // the scan.
    if (const auto bag = items.atEnd() ? bagWithLabel(scan) : std::nullopt) scan = bag->item;
    const QString code = items.atEnd() ? scan : items.text(0).trimmed();
    if (!unknown.isEmpty() || (goods.count.isEmpty() && !showRowOf(call, item, code)))
        ShowInfoBox(noItem.text().arg(unknown + scan));
    else if (!goods.count.isEmpty())
        beginRowWith(call, item, scan);
    // True even after the message: the keys were a scan and must not be handled as typing.
    return true;
}

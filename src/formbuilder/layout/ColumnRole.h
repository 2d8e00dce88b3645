// What a column holds. Its exit script tells that, with the scripts that all forms share: read once for each window
// that opens, and none of its steps runs. Whoever wants to know asks the column, never the script.
#pragma once

#include "toolkit/table/GridTable.h"

#include <optional>

// Where a scan goes, wherever the cursor stands: the fields of the item and of its quantity.
struct ScanColumns {
    QString item, count;
};

// Goods with serial numbers, which a step "InsertSerial", "…BR" or "…BF" takes for their item.
struct UnitScan {
    QString field;   // of the row, keeps the number
    QString role;    // ending of the columns that name the document: F takes the unit out, BF brings it back
    QString source;  // marks rows that were fetched without numbers; "": nothing does
};

struct ColumnRole {
    QString table;              // of its codes, such as "Subject"; "": it holds none
    bool takesGroups = false;   // codes that have others below them, too
    QStringList uniqueWith;     // columns that together may not repeat, by their names in scripts
    bool findsGoods = false;    // an item's code or barcode will do
    bool splitsLabels = false;  // item, weight and price stand in what a scale prints
    std::optional<UnitScan> pieces;
    QString passedWithout;             // field of the header: while that is empty, Enter goes past the cell
    std::optional<ScanColumns> scans;  // a step "TakeScan" names them for all its rows
};
ColumnRole roleOf(const TZyColumn& column);
void forgetRoles();  // a window opens: the shared scripts are those of now

// Unless a script names them: the column that finds goods, and the quantity behind it. None: these aren't rows of
// goods.
std::optional<ScanColumns> scanColumnsOf(const GridTable& rows);
std::optional<UnitScan> unitScanOf(const GridTable& rows);

// The meaning of a column: codes of which table, an item, a quantity. It is read from the column's exit script and the
// shared scripts that it calls, once for each window that opens, without running any step. Everybody asks the column
// then, never the script.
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
    QString table;              // table of the column's codes, such as "Subject"; "": the column holds no codes
    bool takesGroups = false;   // codes of groups are accepted, too
    QString nameField;          // the column beside it that tells the name of its code
    QStringList uniqueWith;     // columns whose values together mustn't repeat, by their names in scripts
    bool findsGoods = false;    // takes an item's code or barcode
    bool splitsLabels = false;  // takes a scale's label, which holds item, weight and price
    std::optional<UnitScan> pieces;
    QString nameOfStore;               // of the store above the rows: header field with its name; "": another column
    QString passedWithout;             // header field: while it is empty, Enter goes past the cell
    QString shareOf;                   // header field: a percentage that is typed here is a share of it
    std::optional<ScanColumns> scans;  // columns that a step "TakeScan" names for scans
};
ColumnRole roleOf(const TZyColumn& column);
void forgetRoles();  // a window opens: the shared scripts are those of now

std::vector<int> uniqueColumnsOf(const TZyColumn& column);  // see uniqueWith; empty: the column may repeat

// Columns that a scan fills: those that a script names, else the column that finds goods and the quantity behind it.
// None: the rows hold no goods.
std::optional<ScanColumns> scanColumnsOf(const GridTable& rows);
bool countsGoods(const TZyColumn& column);  // the quantity that a scan fills
std::optional<UnitScan> unitScanOf(const GridTable& rows);

// What a column holds. Its exit script tells that, with the scripts that all forms share: read once, when a window
// opens, and none of its steps runs. Whoever wants to know asks the column, never the script.
#pragma once

#include "toolkit/table/GridTable.h"

#include <optional>

class TFormInfo;

// How rows take the numbers of pieces: by a step "InsertSerial#FIELD;SOURCE", "…BR" or "…BF".
struct UnitScan {
    QString field;   // keeps the number
    QString role;    // ending of the columns that name the document: F takes the piece out, BF brings it back
    QString source;  // marks rows that were fetched without numbers; "": nothing does
};

struct ColumnRole {
    QString table;                  // of its codes, such as "Subject"; "": it holds none
    bool takesGroups = false;       // codes that have others below them, too
    QStringList uniqueWith;         // columns that together may not repeat, by their names in scripts
    bool findsGoods = false;        // a barcode will do
    bool splitsLabels = false;      // item, weight and price stand in what a scale prints
    std::optional<UnitScan> units;  // the number of a piece will do
    // In rows of goods one column holds the item, and one how much of it: there go scans, wherever the cursor stands.
    bool isItem = false, isQuantity = false;
};
const ColumnRole& roleOf(const TZyColumn& column);

void workOutRoles(TFormInfo& form, GridTable& table);  // of all its columns, once they stand

struct ScanColumns {
    QString item, count;  // fields
};
std::optional<ScanColumns> scanColumnsOf(const GridTable& rows);  // none: these aren't rows of goods
std::optional<UnitScan> unitScanOf(const GridTable& rows);

/*
 * Writes rows of text into a workbook and feeds that workbook, by keys, to the window that imports
 * it.
 */
#include "BankSheet.h"

#include "sheets/GridExport.h"
#include "sheets/Workbook.h"
#include "toolkit/table/RamTable.h"

QString writesStatement(Bookkeeper& she, const QString& folder, const QStringList& rows) {
    const QString file = folder + "/statement.xlsx";
    she.looks([&] {
        TRamTable cells;
        SheetPart part{.name = "bank", .columns = {}, .lastRow = int(rows.size())};
        cells.addColumn();
        // The bars in the last row decide the width, so there must be a row: "a|b|c" gives three
        // columns. The column added before them stays out of the part.
        for (qsizetype col = 0; col <= rows.last().count(u'|'); ++col) part.columns << cells.addColumn().index();
        cells.setRowCount(int(rows.size()) + 1);
        for (int row = 0; row < rows.size(); ++row)
            for (const int col : part.columns) cells.setCell(col, row + 1, rows[row].section(u'|', col - 1, col - 1));
        writeWorkbook(file, cells, {part});
    });
    return file;
}

void readsStatement(Bookkeeper& she, const QString& file, const QString& importWindow) {
    she.presses("Ctrl+O").isIn("Excel").enters({file}).isIn(importWindow).presses("Enter");
}

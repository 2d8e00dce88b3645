// The grid as a board to choose from: one record a cell, as "caption#code", in reading order.
#include "actions/Command.h"
#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/rows/BulkWrite.h"
#include "forms/entry/EntryCall.h"
#include "toolkit/values/Texts.h"

namespace {

// Reads the form's table in the asked order and writes one "caption#code" text into each cell,
// left to right and then down. The text is the only link between the two commands: takeCode later
// cuts the code out of it.
void layOutTiles(EntryCall& call) {
    GridTable& grid = call.grid();
    const QString table = bareTable(call.form.TableName), codeField = table + QStringLiteral("Code");
    TZyQuery records = call.books();
    const int count = records.ExecSQL(sql("Select * From %c Where %c Order By %c", table,
                                          call.p1.trimmed().isEmpty() ? QStringLiteral("1=1") : call.p1,
                                          call.p2.trimmed().isEmpty() ? codeField : call.p2));
    // Column 0 is not used for tiles. At least 1 keeps the divisions below valid.
    const int across = std::max(1, grid.VisibleColumn() - 1);
    call.state.FlagFillListBox = true;
    emptyGrid(grid);
    grid.Readonly = false;
    {
        const BulkWrite writing(grid);
        // Rounds up: 12 records across 5 columns need (12 + 4) / 5 = 3 rows, plus the header.
        // Record 7 then stands in column 3 of row 2. Without records one empty row remains.
        grid.setRowCount(1 + std::max(1, (count + across - 1) / across));
        for (int at = 0; at < count; ++at, records.next())
            grid.setCell(grid.RealToColumn(1 + at % across), 1 + at / across,
                         records.text(call.p3.trimmed()).trimmed() + u'#' + records.text(codeField).trimmed());
    }
    grid.placeCursor(1, 1);
}

void takeCode(EntryCall& call) {
    const QString tile = call.grid().cell(call.grid().RealToColumn(call.grid().currentCol()), call.row());
    // Cuts at the last "#", so a caption may contain one itself. An empty tile leaves the variable
    // unchanged.
    if (tile.contains(u'#')) call.setValue("Variable.SelCodeImage", tile.section(u'#', -1).trimmed());
}

}  // namespace

extern const Commands entryTileCommands = {
    {"FillListBox", In::PlainEntries, "[condition]; order; caption field",
     "Lays the table's records out across the columns", layOutTiles},
    {"SelCodeImage", In::PlainEntries, "", "Variable.SelCodeImage takes the code of the current tile", takeCode},
};

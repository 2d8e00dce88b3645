// A list from the clipboard fills a grid.
#pragma once

#include "toolkit/table/PastedRows.h"

#include <functional>

class GridTable;
class OtherNames;
class SelectionProtocol;

// Fills the cells as if typed: scripts run, read-only cells are passed, new rows are opened as Enter opens them. A text
// that doesn't fit its column leaves the cell as it was; a row that lacks something opens no next one, and what would
// have followed is left out. The fields are those that the text was copied from in this program.
struct Pasted {
    enum Result { All, NotAllCells, NotAllRows } result = All;
    QStringList leftOut = {};  // titles of figures that have no column
};
Pasted pasteList(GridTable& table, SelectionProtocol& protocol, const QString& text, const QStringList& fields,
                 OtherNames& others, const std::function<RowsOfWindow()>& window);

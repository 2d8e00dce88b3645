// A list from the clipboard fills a grid.
#pragma once

#include <QHash>
#include <QStringList>

class GridTable;
class OtherNames;
class SelectionProtocol;

// Codes that a grid's rows got for the first texts of pasted lines, such as barcodes. By them a list is known when it
// is pasted again.
using PastedCodes = QHash<QString, QString>;

// Fills the cells from the current one on, as if typed: scripts run, read-only cells are passed, new rows are opened
// as Enter opens them. A text that doesn't fit its column leaves the cell as it was, and a line with another key its
// row; a row that lacks something opens no next one, and what would have followed is left out. The fields are those
// that the text was copied from in this program.
enum class Pasted { All, NotAllCells, NotAllRows };
Pasted pasteList(GridTable& table, SelectionProtocol& protocol, const QString& text, const QStringList& fields,
                 OtherNames& others, PastedCodes& codes);

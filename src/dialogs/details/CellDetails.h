// The editors behind a cell's "..." button, in the shape of a column's event: they write the cell and answer its text,
// the old one when the user cancels. A cell that may not be changed is only shown.
#pragma once

#include "toolkit/table/ZyColumn.h"

void installDetailEditors();  // these and the record editor, as editCell and editRecord of services()

struct TFrmDetail {  // picture, file, list, number, date or long text, as the column is
    static QString ShowDetail(TZyColumn& column, int col, int row);
};

// Edits ten attachments of a row. Picture columns behind the column hold a path each; without such columns the cell
// itself holds all paths, joined by "^".
struct TFrmDetail10 {
    static QString ShowDetail(TZyColumn& column, int col, int row);
};
struct TFrmDetail10PDF {
    static QString ShowDetail(TZyColumn& column, int col, int row);
};

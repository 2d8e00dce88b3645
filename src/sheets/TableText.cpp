/*
 * Turns chosen columns of a grid into tabbed text or an HTML page, with the titles taken from row
 * 0. Both forms ask isExported about each row and get their cells from textOf, so they hold the
 * same rows and words. exportedText gives a cell without folding its spaces, for exports that keep
 * them.
 */
#include "sheets/TableText.h"

#include "session/Session.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/UntouchedRow.h"

namespace {

// On one line, and without tabs.
QString textOf(const GridTable& grid, int column, int row) {
    // simplified() makes one space of each run of tabs, line breaks and spaces, so no cell can
    // break the tabbed lines.
    if (row == 0) return grid.column(column).Title.simplified();
    return exportedText(grid, column, row).simplified();
}

}  // namespace

bool isExported(const GridTable& grid, int row) {
    // Two rows are the titles and a single entry. An untouched row is dropped only then; in a
    // longer list it is exported.
    const bool isOnly = row == 1 && grid.rowCount() == 2;
    return !grid.rowState(row).Hidden && !waitsForTyping(grid, row) && !(isOnly && isUntouched(grid, row));
}

QString exportedText(const GridTable& grid, int column, int row) {
    const TZyColumn& shown = grid.column(column);
    // A combo that can be edited gives the stored cell, other columns the text made by editorText.
    const bool takesCodes = shown.isCombo() && !shown.ReadOnly;
    return takesCodes ? grid.cell(column, row) : editorText(shown, grid.cell(column, row));
}

QString tabbedText(const GridTable& grid, const QList<int>& columns) {
    QString text;
    for (int row = 0; row < grid.rowCount(); ++row) {
        if (!isExported(grid, row)) continue;
        QStringList cells;
        for (const int column : columns) cells << textOf(grid, column, row);
        text += cells.join(u'\t') + "\r\n";
    }
    return text;
}

QString htmlPage(const GridTable& grid, const QList<int>& columns, const QString& title) {
    QString page = QStringLiteral(
                       "<!DOCTYPE html>\n<html dir=\"%1\"><head><meta charset=\"utf-8\"><title>%2</title></head>\n"
                       "<body><h2>%2</h2>\n<table border=\"1\" cellspacing=\"0\" cellpadding=\"4\">\n")
                       .arg(session().BiDiModeText == u"LeftToRight" ? "ltr" : "rtl", title.toHtmlEscaped());
    // Figures keep their own direction, so a minus sign stays on its side in a right-to-left page.
    const QString head = "<th>%1</th>", words = "<td>%1</td>", figures = "<td dir=\"ltr\" align=\"right\">%1</td>";
    for (int row = 0; row < grid.rowCount(); ++row) {
        if (!isExported(grid, row)) continue;
        page += u"<tr>";
        for (const int column : columns) {
            const QString& cell = row == 0 ? head : grid.column(column).isNumber() ? figures : words;
            page += cell.arg(textOf(grid, column, row).toHtmlEscaped());
        }
        page += u"</tr>\n";
    }
    return page + "</table></body></html>\n";
}

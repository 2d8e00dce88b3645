// What several kinds of window do with the row and the cell under the cursor.
#pragma once

#include "actions/Call.h"

// After a search that found nothing the cursor stands in a hidden row, which must not be deleted unseen.
bool isRowOnShow(const GridTable& grid);
int shownRowNear(const GridTable& grid, int row);  // the row itself, else the next below, else above; 0: none

void dropCurrentRow(const Call& call);  // from the grid, without a question and without the scripts of its cells

// A save runs the exit script of the cell that the cursor hasn't left yet.
TZyColumn* currentColumnWithExitScript(GridTable& grid);  // null: the column has no exit script
void runExitScript(GridTable& grid, TZyColumn& column);   // the script's answer becomes the cell's text

void showAttachmentFolder(const QString& link);  // only ever a folder: a cell must not be able to start a program

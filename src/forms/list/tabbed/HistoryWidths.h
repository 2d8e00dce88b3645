// The widths that the user gave to the columns of the history. Those of a definition's own history go back into the
// definition; the columns of cheques and petty cash are the program's, so theirs stay in this installation's settings.
#pragma once

#include <QString>

class GridTable;

void storeHistoryWidths(const GridTable& history, int objectId);
void rememberHistoryWidths(const GridTable& history, const QString& table);
void recallHistoryWidths(GridTable& history, const QString& table);

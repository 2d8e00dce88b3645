// The rows of a slow report as they stood on one day, in a text file of the company's: a line a row, each value behind
// a "|". The first line names the fields, since columns are hidden and moved. Later runs read the file and ask the
// books only for the days after it.
#pragma once

#include "catalog/FormInfo.h"
#include "forms/list/ListState.h"

QString dayCacheFile(int objectId, const QString& day);  // the day with or without "/"
void writeDayCache(const GridTable& grid, const QString& file);
void readDayCache(const QString& file, const GridTable& grid, TRamTable& rows);  // marks them with the Tag "2"

// When a list closes: writes the file that this run was made for, if any.
void finishDayCache(ListState& state, const TFormInfo& form);

// What a spreadsheet file holds, read in this process. The installed reader of old workbooks doesn't survive every
// damaged file, so only the process that SheetReader.h starts for it, and tests, call this.
#pragma once

#include "sheets/SheetReader.h"

QList<QStringList> readForeignSheet(const QString& file, int number, MergedText merged = MergedText::Once);

// Reads a spreadsheet file in this very process. The installed library for old workbooks crashes on some damaged files,
// so only tests call this, and the separate process that SheetReader.h starts.
#pragma once

#include "sheets/SheetReader.h"

QList<QStringList> readForeignSheet(const QString& file, int number, MergedText merged = MergedText::Once);

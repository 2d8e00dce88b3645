// Reads one sheet of a spreadsheet file (.xlsx, .xls, the program's own plain kind) as texts. What the file is decides
// its content, not its name. Dates come as "2026/04/20", times as "14:05:09", numbers as the program writes them.
#pragma once

#include <QStringList>

// From 1. Errors are those of storage: no such sheet, no spreadsheet, damaged.
QList<QStringList> readSheet(const QString& file, int number);

// Reads one sheet of a spreadsheet file (.xlsx, .xls, the program's own plain kind) as texts. What the file is decides
// its content, not its name. Dates come as "2026/04/20", times as "14:05:09", numbers as the program writes them.
// Files come from anywhere, and may break what reads them. So a process of its own does it, with little memory and
// time.
#pragma once

#include <QStringList>

#include <optional>

// A text in merged cells stands in their first one alone. In a list it is meant for all their rows.
enum class MergedText { Once, InEachRow };

// From 1. Errors are those of storage: no such sheet, no spreadsheet, damaged, too large.
QList<QStringList> readSheet(const QString& file, int number, MergedText merged = MergedText::Once);

// That process is this program again. Each main() calls this before all else, and ends with the result if there is one.
std::optional<int> runAsSheetReader(int argc, char** argv);

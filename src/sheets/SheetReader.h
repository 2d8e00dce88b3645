// Reads one sheet of a spreadsheet file (.xlsx, .xls, the program's own plain kind) as texts. The file's content tells
// its kind, not its name. Dates come as "2026/04/20", times as "14:05:09", numbers as the program writes them.
// Foreign files may crash the libraries that read them, so a separate process does it, with little memory and time.
#pragma once

#include <QStringList>

#include <optional>

// Merged cells: a file holds their text in the first cell alone. In a list the text is meant for each of their rows.
enum class MergedText { Once, InEachRow };

// Sheets count from 1. A missing sheet and a damaged, too large or unknown file throw the storage's errors.
QList<QStringList> readSheet(const QString& file, int number, MergedText merged = MergedText::Once);

// The reading process is this program, started once more. Each main() calls this first, and returns the result if there
// is one.
std::optional<int> runAsSheetReader(int argc, char** argv);

// The file that a command imports rows from.
#pragma once

#include "actions/Call.h"

#include <optional>

struct SheetPlace {
    bool subfolders = true;     // the second and third parameter name subfolders
    bool amongExports = false;  // starts in the folder of exports, not in that of the last sheet
};

// Asks for a spreadsheet; "" when none was chosen. Any text in the first parameter starts in the folder of this form
// and user, below it in those that the values of the other two name; the first line of its Readme.txt is the title.
// A first parameter with commas is unpacked into the three.
QString chooseSheet(Call& call, const SheetPlace& place = {});

// UTF-8, else the Arabic code page; nothing without the file.
std::optional<QStringList> linesOfFile(const QString& path);
std::optional<QString> firstLineOf(const QString& path);

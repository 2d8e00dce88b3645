// What scripts ask of the desktop and the network: open a file or address, fetch a file.
#pragma once

#include <QString>

bool ShellApi(const QString& destination);  // a file, folder or address, in the program that the desktop has for it

// Waits for the whole file; an unfinished one is never left behind.
bool DownloadFile(const QString& address, const QString& file);

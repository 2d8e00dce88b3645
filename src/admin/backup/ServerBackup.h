// Backups where the books lie on a server in the network: it writes and reads the file itself, on its own disks, so
// every path here is one of that machine. Attached files and a password are no part of such a backup.
#pragma once

#include <QString>

bool booksAreOnServer();

// Returns the file. Without a folder the server takes its own for backups.
QString backUpOnServer(const QString& folder, const QString& name);
void verifyOnServer(const QString& file);

QString askServerFile();  // empty: cancelled
void restoreOnServer(const QString& database, const QString& file);

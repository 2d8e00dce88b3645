// Backups of books that lie on a server in the network. The server writes and reads the file itself, so every path here
// is on the server's disks. Attached files and a password are no part of such a backup.
#pragma once

#include <QString>

bool booksAreOnServer();

// Backs the open books up and returns the backup's path on the server. With an empty `folder`, the server chooses its
// own folder for backups, and only the file's name is returned.
QString backUpOnServer(const QString& folder, const QString& name);
void verifyOnServer(const QString& file);

QString askServerFile();  // path of a backup on the server; empty: the user cancelled
void restoreOnServer(const QString& database, const QString& file);

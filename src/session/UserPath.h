// Places that a user chose for files of his own: backups, exports, attachments. A folder of this machine is taken as it
// is; a stored path of another system ("D:\Backup") lies below the data folder like all of those.
#pragma once

#include <QString>

QString userPath(const QString& path);

// Room for a file of this size? Yes when nobody can tell: the writing will.
bool hasRoom(const QString& folder, qint64 bytes);

// NAME.ending in the folder, or "NAME (2).ending" and so on when that exists.
QString freeFileName(const QString& folder, const QString& name, const QString& ending);

// Attachments of a timer's backups, which tools/backupbooks makes. They lie once, in a folder beside the backups, and
// each backup names its folder.
#pragma once

#include "sqlserver/Error.h"

#include <QStringList>

#include <optional>

class QFileInfo;
class ZipArchive;

QString attachmentsBeside(const ZipArchive& backup);  // the folder; "": the backup has none
// Copies all files of the folder, as ZipArchive::extractAll() does; `kept` gets the copies of other files of their
// names. A file that can't be copied keeps no other back. Returns the first error.
std::optional<sqlserver::Error> copyAttachments(const QString& beside, const QString& folder, QStringList& kept);

bool haveSameContent(const QFileInfo& one, const QFileInfo& other);

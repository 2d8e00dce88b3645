// Files that a backup or a restore lacks. A backup leaves out files of other companies, since companies may share the
// folder of attachments. The user is told of files that records name, but that are gone or lie outside that folder.
#pragma once

#include <QSet>
#include <QString>

inline constexpr qsizetype mostNamed = 10;  // files in one message

// Canonical paths of files that records of other companies name, but none of the open company's. Files of deleted
// companies stay on the disk, since these may be restored.
QSet<QString> filesOfOtherCompanies();
void noteFilesOfDeletedBooks(const QString& database);  // before the deletion, so that their owner stays known

// Tells the user if the backup lacks files of records. `folder`: attachments that it includes; "": none.
void tellOfLeftOutFiles(const QString& folder);
// Tells the user if records of restored books name files that this computer doesn't have.
void tellOfAbsentFiles(const QString& database);

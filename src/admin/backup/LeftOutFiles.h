// Files that a backup or a restore lacks. A backup leaves out files of other companies, since companies may share the
// folder of attachments. The user is told of files that records name, but that are gone or lie outside that folder.
#pragma once

#include <QSet>
#include <QString>

#include <optional>

inline constexpr qsizetype mostNamed = 10;  // files in one message

// Canonical paths of the files that a backup of the open company takes from the folder of attachments: those that its
// records name, in all of its years, and those that papers show by themselves, such as a logo. Nothing: all files,
// since no other company has any there.
std::optional<QSet<QString>> filesOfCompany();
// Before the deletion: the files stay on the disk, since the books may be restored.
void noteFilesOfDeletedBooks(const QString& database);

// Tells the user if the backup lacks files of records. `folder`: attachments that it includes; "": none.
void tellOfLeftOutFiles(const QString& folder);
// Copies those files of a folder beside a backup that the restored books name, and this computer doesn't have.
void bringAbsentFiles(const QString& database, const QString& beside);
// Tells the user if records of restored books name files that this computer doesn't have.
void tellOfAbsentFiles(const QString& database);

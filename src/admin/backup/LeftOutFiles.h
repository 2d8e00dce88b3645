// Pictures and other files that a backup lacks: files of other companies, which share the folder of attachments, and
// files that records name, but that are gone or lie outside that folder.
#pragma once

#include <QSet>
#include <QString>

// Canonical paths of files that only other companies' records name. Files that no record names aren't among them.
QSet<QString> filesOfOtherCompanies();

void tellOfLeftOutFiles(const QString& folder);  // folder of the backup's attachments; "": the backup has none

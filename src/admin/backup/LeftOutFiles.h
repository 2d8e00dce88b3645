// Pictures and other files that a backup lacks: those of other companies, which share the folder, and such that items,
// documents or accounts name, but that are gone or lie outside the folder that it takes along.
#pragma once

#include <QSet>
#include <QString>

// Canonical paths of files that only other companies' records name. Files without any record aren't among them.
QSet<QString> filesOfOtherCompanies();

void tellOfLeftOutFiles(const QString& folder);  // folder of the backup's attachments; "": the backup has none

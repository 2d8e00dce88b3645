// Pictures and other files that a backup lacks: those of other companies, which share the folder, and such that items,
// documents or accounts name, but that are gone or lie outside the folder that it takes along.
#pragma once

#include <QSet>
#include <QString>

// Canonical paths of what only their records name. A file that no record names is nobody's, and isn't among them.
QSet<QString> filesOfOtherCompanies();

void tellOfLeftOutFiles(const QString& folder);  // that of the backup's attachments, "": it has none

// Pictures and other files that items, documents or accounts name, and that a backup lacks: they are gone, or lie
// outside the folder that it takes along.
#pragma once

#include <QString>

void tellOfLeftOutFiles(const QString& folder);  // that of the backup's attachments, "": it has none

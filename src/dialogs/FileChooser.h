// Asks for a file that exists, in the language of the session.
#pragma once

#include <QString>

QString chooseExistingFile(const QString& title, const QString& folder, const QString& filter);  // "" when cancelled

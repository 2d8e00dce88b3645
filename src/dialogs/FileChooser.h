// Asks for a file, in the language of the session.
#pragma once

#include <QStringList>

QString chooseExistingFile(const QString& title, const QString& folder, const QString& filter);  // "" when cancelled
QStringList chooseExistingFiles(const QString& title, const QString& folder, const QString& filter);
QString chooseNewFile(const QString& title, const QString& offered,
                      const QString& filter);  // always with the offered ending

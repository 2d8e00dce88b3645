// Steps of an update. What can't be installed throws with the reason.
#pragma once

#include "admin/definitions/Package.h"

#include <QMap>

// Stores a download in the folder MyDesign, and returns its path.
QString keepDownload(const QString& name, const QByteArray& content);
// Returns what the user should check in the package's forms. `whom`: who made them; `staying`: stored definitions that
// they don't replace.
QStringList installPackage(const QString& file, PackageOf whom = PackageOf::Starter, const QStringList& staying = {});
void runUpdateScript(const QByteArray& script);  // runs it on the main catalog, wholly or not at all

// Path for a program file: the running program's own if the names are equal, else one below the data folder.
QString placeOfProgramFile(const QString& name);
// Replaces program files; `files` holds their contents by name. The former files stay beside them as NAME.old. False:
// all files were the same already.
bool swapProgramFiles(const QMap<QString, QByteArray>& files);

void closeAndStartAgain();  // closes the main window; unless the user refuses, the program starts again afterwards
bool isToStartAgain();
// Replaces this process by `program`, on the same data. It only returns on failure.
void startAgain(const QString& program);

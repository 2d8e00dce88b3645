// Steps of an update. Each step happens as a whole, or throws with its reason and leaves the installation as it was.
#pragma once

#include <QMap>
#include <QString>

QString keepDownload(const QString& name, const QByteArray& content);  // download into MyDesign; returns the path
QStringList installPackage(const QString& file);                       // returns names in its forms that lead nowhere
void runUpdateScript(const QByteArray& script);                        // on the main catalog; a failure names its line

// Path of a program file. A file that is named like the running program replaces it; any other file belongs into the
// program's folder.
QString placeOfProgramFile(const QString& name);
// Replaces program files; `files` holds their contents by name. The former files stay beside them as NAME.old. False:
// all files were the same already.
bool swapProgramFiles(const QMap<QString, QByteArray>& files);

void closeAndStartAgain();  // closes the main window, which the user may refuse
bool isToStartAgain();
void startAgain(const QString& program);  // in the place of this process, on the same data; returns only on failure

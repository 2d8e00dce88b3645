// Steps of an update. Each step happens as a whole, or throws with its reason and leaves the installation as it was.
#pragma once

#include <QMap>
#include <QString>

QString keepDownload(const QString& name, const QByteArray& content);  // in the folder MyDesign; answers its path
QStringList installPackage(const QString& file);                       // answers the names in it that nobody knows
void runUpdateScript(const QByteArray& script);                        // on the main catalog; a failure names its line

// The file that is named like the running program replaces that; any other belongs into the program's folder.
QString placeOfProgramFile(const QString& name);
// Replaces program files, by name. The former files stay beside them as NAME.old. False: all files were the same
// already.
bool swapProgramFiles(const QMap<QString, QByteArray>& files);

void closeAndStartAgain();  // closes the main window, which the user may refuse
bool isToStartAgain();
void startAgain(const QString& program);  // in the place of this process, on the same data; returns only on failure

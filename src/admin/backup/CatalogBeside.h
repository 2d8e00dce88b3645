// Users, rights, forms and the list of companies lie in the main catalog, which no company's backup brings back. So a
// copy of it lies beside every backup that a supervisor makes, and a computer on which nothing was done yet takes it.
#pragma once

#include <QString>

void keepCatalogBeside(const QString& backup, const QString& password);  // that of the backup, "" for none
void keepCatalogOnServer(const QString& backup);  // only the server's administrator can put that one back
// The backup's own, else the latest in its folder. Empty: there is none, or this installation is in use.
QString catalogToOffer(const QString& backup);
// True: the old installation is back, with the books of this backup, and the program starts again. False: the user
// declined, so only the books are to be restored.
bool restoreInstallation(const QString& backup, const QString& catalog);

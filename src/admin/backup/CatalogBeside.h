// Backups of the main catalog, which holds users, rights, forms and the list of companies. A company's backup lacks
// them, so each backup of a supervisor gets a copy of the main catalog beside it. A new, unused computer takes that
// copy over.
#pragma once

#include <QString>

void keepCatalogBeside(const QString& backup, const QString& password);  // the copy gets the backup's password
void keepCatalogOnServer(const QString& backup);  // only the server's administrator can restore that copy
// Copy of the main catalog that belongs to the backup, else the shop's latest copy in the folder. Empty: there is no
// copy, or this installation is in use.
QString catalogToOffer(const QString& backup);
// True: the old installation is back, with the books of this backup, and the program starts again. False: the user
// declined, so only the books are to be restored.
bool restoreInstallation(const QString& backup, const QString& catalog);

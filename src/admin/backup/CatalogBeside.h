// Copies of the main catalog beside the backups that supervisors make. The main catalog holds users, rights, forms and
// the list of companies, which a new computer needs as well as the books.
#pragma once

#include <QString>

// The copy's file, whether it is there or not. Whoever moves or deletes a backup does the same with it: it holds the
// users' passwords.
QString catalogBeside(const QString& backup);

void keepCatalogBeside(const QString& backup, const QString& password);  // the copy gets the backup's password
void keepCatalogOnServer(const QString& backup);  // only the server's administrator can restore the copy
// Copy of the main catalog that can be restored with the backup: its own, else the shop's latest in the folder. Empty:
// there is none, or this installation has vouchers, documents, further users or companies to lose.
QString catalogToOffer(const QString& backup);
// Offers to bring the former installation back, with the books of the backup. What has been entered here is kept beside
// the new books. True: it is back, and the program starts again; or the user gave up, since no copy could be kept.
// False: only the books are to be restored. `password` becomes that of the backup, if the user was asked for it.
bool restoreInstallation(const QString& backup, const QString& catalog, QString& password);

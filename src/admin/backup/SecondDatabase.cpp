/*
 * Opens the second database by its trimmed name, and probes a table there by a select whose rows
 * are dropped: only its failure matters.
 */
#include "admin/backup/SecondDatabase.h"

#include "admin/backup/Backup.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

void OpenNewDatabaseConnection(const QString& catalog) {
    const QString name = catalog.trimmed();
    DmHesab().openNewDataBase(name == u"NewDataBase" ? backupState().NewDataBaseName.trimmed() : name);
}

void ScanLeafCodes(const QString& table) {
    booksQuery(true).ExecSQL(sql("Select * From %c Order By %cCode", table, table));
}

#include "admin/backup/SecondDatabase.h"

#include "admin/backup/Backup.h"
#include "catalog/DmHesab.h"
#include "toolkit/values/Texts.h"

namespace {

// All columns but the first, which is the number that the table gives itself. Each database keeps what it is up to.
void copyDictionary(TZyQuery& from, TZyQuery& to) {
    const QString source = from.connection()->catalog();
    if (source.compare(to.connection()->catalog(), Qt::CaseInsensitive) == 0) return;
    from.ExecSQL("Select top 0 * From Dictionary");
    QStringList columns;
    for (int field = 1; field < from.fieldCount(); ++field) columns += sqlserver::identifier(from.fieldName(field));
    const QString list = columns.join(u',');
    sqlserver::Transaction transaction(*to.connection());
    const QString others = "Where IsNull(DicName,'')<>'BooksEdition'";
    to.RunSQL("Delete From Dictionary " + others);
    to.RunSQL(sql("Insert Into Dictionary(%c) Select %c From %i.dbo.Dictionary %c", list, list, source, others));
    transaction.commit();
}

}  // namespace

void OpenNewDatabaseConnection(const QString& catalog) {
    const QString name = catalog.trimmed();
    DmHesab().openNewDataBase(name == u"NewDataBase" ? backupState().NewDataBaseName.trimmed() : name);
}

void ScanLeafCodes(const QString& table) {
    TZyQuery& query = DmHesab().QryNewTable;
    query.ExecSQL(sql("Select * From %c Order By %cCode", table, table));
    query.last();
    query.next();
}

void CopyDictionaryIntoReportQuery() {
    copyDictionary(DmHesab().QryDictionary, DmHesab().QryReport);
}
void CopyDictionaryFromReportQuery() {
    copyDictionary(DmHesab().QryReport, DmHesab().QryDictionary);
}

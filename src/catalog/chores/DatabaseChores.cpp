// Small jobs on the databases. Errors reach the script that asked.
#include "catalog/chores/DatabaseChores.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"

namespace {

QString condition(const QString& where) {
    return where.trimmed().isEmpty() ? QString() : QStringLiteral(" Where ") + where;
}

TZyQuery deletingQuery(const QString& source, const QString& table) {
    if (source == QLatin1String("-1")) return mainQuery();
    // A company without a history table of its own keeps its history in the main catalog.
    if (table.compare(QLatin1String("alldocuments"), Qt::CaseInsensitive) == 0 && !session().CompanyHasAllTables)
        return mainQuery();
    return booksQuery(source != QLatin1String("0"));
}

}  // namespace

void RunDeleteFrom(const QString& source, const QString& table, const QString& where) {
    deletingQuery(source, table).RunSQL(QStringLiteral("Delete From ") + table + condition(where));
}

void ClearFieldValues(const QString& table, const QString& field, const QString& where) {
    companyQuery().RunSQL(QStringLiteral("Update %1 Set %2=''").arg(table, field) + condition(where));
}

void ReopenDatabases() {
    const QString name = session().CurrentDatabaseName;
    DmLocal().SetSysOptions();
    DmHesab().OpenDataBase(name);
}

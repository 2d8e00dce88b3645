#include "admin/backup/TravellingTables.h"

#include "admin/tables/TableCopy.h"
#include "catalog/OwnQueries.h"
#include "sqlserver/Server.h"
#include "toolkit/values/Texts.h"

#include <QTemporaryDir>

namespace {

// Column of the table Users that a backup gets. Columns that the main catalog's table got later are left out.
struct UserColumn {
    const char* name;
    const char* type;
};
constexpr UserColumn userColumns[] = {
    {"U11", "int IDENTITY (1, 1) NOT NULL"},
    {"U6", "bit NOT NULL"},
    {"U1", "nvarchar (256)"},
    {"ParentCode", "tinyint"},
    {"U9", "bit"},
    {"U5", "nvarchar (256)"},
    {"U7", "int"},
    {"U4", "tinyint"},
    {"U2", "nvarchar (256)"},
    {"U8", "int"},
    {"U10", "nvarchar (256)"},
    {"U12", "nvarchar (100)"},
    {"U13", "nvarchar (100)"},
    {"Sorting", "int"},
    {"U14", "ntext"},
    {"U15", "int"},
    {"S1", "bit"},
    {"S2", "bit"},
    {"S3", "bit"},
    {"PID", "int"},
    {"sandogh", "nvarchar (50)"},
    {"AsnadD", "nvarchar (50)"},
    {"AsnadDNS", "nvarchar (50)"},
    {"AsnadB", "nvarchar (50)"},
    {"KharidCode", "nvarchar (50)"},
    {"TKharidCode", "nvarchar (50)"},
    {"BKharidCode", "nvarchar (50)"},
    {"FroushCode", "nvarchar (50)"},
    {"TFroushCode", "nvarchar (50)"},
    {"BFroushCode", "nvarchar (50)"},
    {"CodePishA", "nvarchar (50)"},
};

void copyRows(const QString& select, TZyQuery& target, const char* table, const QString& columns) {
    TZyQuery source = mainQuery();
    for (source.ExecSQL(select); !source.atEnd(); source.next()) {
        QStringList values;
        for (int field = 0; field < source.fieldCount(); ++field)
            values += source.isNull(source.fieldName(field)) ? QStringLiteral("NULL") : sql("%u", source.text(field));
        target.RunSQL(sql("Insert Into %i(%c) Values(%c)", table, columns, values.join(u',')));
    }
}

// Tells whether the table Users in the books is the shop's own. It then lacks columns of the program's table, and stays
// in the backup as it is.
bool hasOwnUsers(sqlserver::Connection& copy) {
    return hasTable(copy, QStringLiteral("Users")) &&
           copy.select(
                   "Select c.name From sysobjects o Join syscolumns c On c.id=o.id Where o.name='Users' And "
                   "c.name In ('U2','U11')")
                   .rowCount() < 2;
}

void writeMenuOptions(TZyQuery& query) {
    query.RunSQL("IF OBJECT_ID('MenuDesign') IS NOT NULL DROP TABLE MenuDesign");
    query.RunSQL("CREATE TABLE MenuDesign(MenuCode int, Opt nvarchar(200))");
    copyRows("Select MenuCode,Opt from MenuDesignInfo where Opt<>''", query, "MenuDesign", "MenuCode,Opt");
}

void writeUsers(TZyQuery& query) {
    QStringList columns, names;
    for (const UserColumn& column : userColumns) {
        names += QLatin1String(column.name);
        columns += names.last() + u' ' + QLatin1String(column.type);
    }
    // Books from an older backup may have a table Users with passwords. The passwords are emptied first, since a
    // dropped table leaves its rows in the file.
    if (hasTable(*query.connection(), QStringLiteral("Users"))) {
        query.RunSQL("Update Users Set U2=''");
        query.RunSQL("DROP TABLE Users");
    }
    query.RunSQL(sql("CREATE TABLE [dbo].[Users] (%c)", columns.join(u',')));
    query.RunSQL("SET IDENTITY_INSERT Users ON");
    QStringList values = names;
    values.replace(values.indexOf(u"U2"), "'' As U2");  // the backup gets no passwords: somebody may take it home
    copyRows(sql("Select %c from Users", values.join(u',')), query, "Users", names.join(u','));
    query.RunSQL("SET IDENTITY_INSERT Users OFF");
}

void writeTables(sqlserver::Connection& copy) {
    TZyQuery query(&copy);
    sqlserver::Transaction transaction(copy);
    writeMenuOptions(query);
    if (!hasOwnUsers(copy)) writeUsers(query);
    transaction.commit();
}

}  // namespace

// Opens an unpacked backup in a server of its own, since a transaction of the program's server locks every database
// that it has open.
void useBackupFile(const QString& backupFile, const std::function<void(sqlserver::Connection&)>& use) {
    const QTemporaryDir folder(backupFile + QStringLiteral("-XXXXXX"));
    sqlserver::Server server(folder.path());
    const auto master = server.connect();
    master->run(sql("EXEC sp_attach_db @dbname = 'Books', @filename1 = %u", backupFile));
    use(*server.connect(QStringLiteral("Books")));
    master->run(QStringLiteral("EXEC sp_detach_db 'Books'"));
}

void addTravellingTables(const QString& backupFile) {
    useBackupFile(backupFile, writeTables);
}

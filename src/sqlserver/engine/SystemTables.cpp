/*
 * Presents system tables as views whose text is put together on request. systemTable looks the
 * name up in a fixed list. describe then turns the entry into a TableInfo: it parses the column
 * list, fills the shared subqueries and placeholders into the query and wraps the result in an
 * outer SELECT. The queries call SQL functions such as object_number and type_length, so they run
 * only on a connection that has these. objectNumber computes a number from a name alone, without a
 * stored list.
 */
#include "sqlserver/engine/SystemTables.h"

#include "sqlserver/Collation.h"
#include "sqlserver/Server.h"
#include "sqlserver/engine/Functions.h"
#include "sqlserver/engine/SqliteError.h"

namespace sqlserver {
namespace {

struct SystemTable {
    // In lower case, as systemTable lowers the wanted name before it compares.
    const char* name;
    // Split at commas, so no type here may contain one, and parseType must know each of them.
    const char* columns;  // name and type each
    const char* query;    // %1 the quoted schema, %2 its name as a text, %3 the data folder as a text
};

// Tables, views, procedures and triggers of one catalog. Triggers are listed as they were written, not as SQLite has
// them.
constexpr char objects[] =
    "SELECT name, object_number(name) AS id, CASE type WHEN 'table' THEN 'U' ELSE 'V' END AS xtype FROM "
    "%1.sqlite_master "
    "WHERE type IN ('table', 'view') AND name NOT LIKE 'sqlite[_]%' AND name NOT LIKE 'server[_]%' UNION ALL "
    "SELECT name, object_number(name), CASE kind WHEN 'procedure' THEN 'P' ELSE 'TR' END FROM %1.server_sources "
    "WHERE kind IN ('procedure', 'trigger')";

// The declared type comes from the first source that has one: SQLite's own, with INTEGER shown as
// int, then the column's line in the stored "types" text, which helps with computed columns of
// views, and at last nvarchar(255). SQLite counts columns from 0, the result from 1. The brackets
// in the LIKE patterns make the underscore a plain letter.
constexpr char columns[] =
    "SELECT o.name AS owner, o.type AS kind, c.cid + 1 AS number, c.name, c.\"notnull\" AS needed, c.dflt_value AS "
    "fallback, "
    "c.pk <> 0 AND c.type = 'INTEGER' AS identity, coalesce(nullif(CASE c.type WHEN 'INTEGER' THEN 'int' ELSE c.type "
    "END, ''), "
    "(SELECT text_line(text, c.cid) FROM %1.server_sources WHERE kind = 'types' AND name = o.name), 'nvarchar(255)') "
    "AS declared "
    "FROM %1.sqlite_master o JOIN pragma_table_info(o.name, %2) c "
    "WHERE o.type IN ('table', 'view') AND o.name NOT LIKE 'sqlite[_]%' AND o.name NOT LIKE 'server[_]%'";

// The list is read from main, whichever catalog asks. Stored ids are moved up by 4, so a catalog
// with id 1 appears as 5, and master has 1.
constexpr char databases[] =
    "SELECT 'master' AS name, 1 AS id, 'master_data.mdf' AS file, 1 AS online UNION ALL "
    "SELECT name, id + 4, file, online FROM main.server_catalogs";

// {objects}, {columns} and {databases} stand for the subqueries above. The status in syscolumns is
// a sum: 128 for an identity and 8 for a column that may be null, so 136 if both hold. A relative
// file name in sysdatabases gets the data folder in front, one that begins with "/" stays.
const SystemTable systemTables[] = {
    {"sysobjects", "name nvarchar(128),id int,xtype nvarchar(2),type nvarchar(2),uid int",
     "SELECT name, id, xtype, xtype AS type, 1 AS uid FROM ({objects})"},
    {"syscolumns", "name nvarchar(128),id int,xtype int,length int,colid int,isnullable int,autoval int,status int",
     "SELECT name, object_number(owner) AS id, type_number(declared) AS xtype, type_length(declared) AS length, "
     "number AS colid, NOT needed AS isnullable, CASE WHEN identity THEN 1 END AS autoval, "
     "CASE WHEN identity THEN 128 ELSE 0 END + CASE WHEN needed THEN 0 ELSE 8 END AS status FROM ({columns})"},
    {"information_schema.columns",
     "TABLE_CATALOG nvarchar(128),TABLE_SCHEMA nvarchar(128),TABLE_NAME nvarchar(128),COLUMN_NAME nvarchar(128),"
     "ORDINAL_POSITION int,COLUMN_DEFAULT nvarchar(4000),IS_NULLABLE nvarchar(3),DATA_TYPE nvarchar(128),"
     "CHARACTER_MAXIMUM_LENGTH int",
     "SELECT %2 AS TABLE_CATALOG, 'dbo' AS TABLE_SCHEMA, owner AS TABLE_NAME, name AS COLUMN_NAME, "
     "number AS ORDINAL_POSITION, fallback AS COLUMN_DEFAULT, CASE WHEN needed THEN 'NO' ELSE 'YES' END AS "
     "IS_NULLABLE, "
     "type_name(declared) AS DATA_TYPE, type_characters(declared) AS CHARACTER_MAXIMUM_LENGTH FROM ({columns})"},
    {"information_schema.tables",
     "TABLE_CATALOG nvarchar(128),TABLE_SCHEMA nvarchar(128),TABLE_NAME nvarchar(128),TABLE_TYPE nvarchar(10)",
     "SELECT %2 AS TABLE_CATALOG, 'dbo' AS TABLE_SCHEMA, name AS TABLE_NAME, "
     "CASE xtype WHEN 'U' THEN 'BASE TABLE' ELSE 'VIEW' END AS TABLE_TYPE FROM ({objects}) WHERE xtype IN ('U', 'V')"},
    {"sys.sql_modules", "object_id int,definition nvarchar(max)",
     "SELECT object_number(name) AS object_id, text AS definition FROM %1.server_sources "
     "WHERE kind IN ('view', 'procedure', 'trigger')"},
    {"sys.databases",
     "name nvarchar(128),database_id int,state int,state_desc nvarchar(60),is_read_committed_snapshot_on bit",
     "SELECT name, id AS database_id, 1 AS is_read_committed_snapshot_on, CASE WHEN online THEN 0 ELSE 6 END AS state, "
     "CASE WHEN online THEN 'ONLINE' ELSE 'OFFLINE' END AS state_desc FROM ({databases})"},
    {"sysdatabases", "name nvarchar(128),dbid int,filename nvarchar(260)",
     "SELECT name, id AS dbid, CASE WHEN substr(file, 1, 1) = '/' THEN file ELSE %3 || '/' || file END AS filename "
     "FROM ({databases})"},
};

std::shared_ptr<const TableInfo> describe(const SystemTable& table, const QString& schema, const QString& dataFolder) {
    auto info = std::make_shared<TableInfo>();
    info->schema = schema;
    info->name = QLatin1String(table.name);
    // Marked as a view, since there is a query behind it and no stored table.
    info->view = true;
    QStringList names;
    for (const QString& column : QString::fromLatin1(table.columns).split(u',')) {
        // All after the first blank is the type: "id int" gives "id" and "int".
        const QString declared = column.section(u' ', 1);
        info->columns.push_back({column.section(u' ', 0, 0), parseType(declared)->type, declared});
        info->nullable.push_back(true);
        const Column& added = info->columns.back();
        // Text from these queries should compare like text in ordinary tables, so the collation is
        // attached to the column here.
        const QString order =
            added.type == Type::Text ? QStringLiteral(" COLLATE ") + QLatin1String(textCollation) : QString();
        // The outer SELECT takes columns by name. The inner query may therefore list them in
        // another order, as that of sys.databases does. The alias is needed because an expression
        // with COLLATE would lose the plain name.
        names += quoted(added.name) + order + QStringLiteral(" AS ") + quoted(added.name);
    }
    // SQLite's "main" is the catalog that scripts call master.
    const QString catalog = schema == u"main" ? QStringLiteral("master") : schema;
    QString query = QLatin1String(table.query);
    // The subqueries go in first, because they contain placeholders themselves.
    query.replace(QStringLiteral("{objects}"), QLatin1String(objects));
    query.replace(QStringLiteral("{columns}"), QLatin1String(columns));
    query.replace(QStringLiteral("{databases}"), QLatin1String(databases));
    // The pragma wants SQLite's name of the catalog, people want theirs.
    query.replace(QStringLiteral("pragma_table_info(o.name, %2)"),
                  QStringLiteral("pragma_table_info(o.name, %1)").arg(literal(schema)));
    query.replace(QStringLiteral("%1"), quoted(schema));
    query.replace(QStringLiteral("%2"), literal(catalog));
    // Last, so that a "%1" or "%2" in the folder's path stays as it is.
    query.replace(QStringLiteral("%3"), literal(dataFolder));
    info->query = QStringLiteral("SELECT ") + names.join(u',') + QStringLiteral(" FROM (") + query + u')';
    return info;
}

}  // namespace

// The TableInfo is built anew on each call; TableCache keeps it.
std::shared_ptr<const TableInfo> systemTable(const QString& schema, const QString& name, const QString& dataFolder) {
    const QString wanted = name.toLower();
    for (const SystemTable& table : systemTables)
        if (wanted == QLatin1String(table.name)) return describe(table, schema, dataFolder);
    return {};
}

qint32 objectNumber(std::string_view name) {
    quint32 number = 2166136261;
    while (!name.empty())
        if (const char32_t weight = collationWeight(takeCharacter(name))) number = (number ^ weight) * 16777619;
    // Without the top bit the number isn't negative. An empty name gives 2166136261 - 2147483648 =
    // 18652613.
    return qint32(number & 0x7FFFFFFF);
}

}  // namespace sqlserver

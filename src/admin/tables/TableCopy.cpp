/*
 * Reads the column lists of both tables from the server and builds one Insert ... Select over the
 * columns they share. The statement runs on the source's connection and names the target table
 * with its catalog, so bare table names in the copy's conditions mean the source's tables. Rows to
 * be replaced are deleted beforehand through the target's connection. Archiving matches columns in
 * the same way, but stays within one catalog.
 */
#include "admin/tables/TableCopy.h"

#include "session/Texts.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/values/Texts.h"

#include <QHash>

using sqlserver::Connection;

namespace {

constexpr Phrase ownSource{u"بانک اطلاعاتی %1 هم مبدأ است و هم مقصد.", u"The database %1 is both source and target.",
                           u"قاعدة البيانات %1 هي المصدر والوجهة معا."},
    noTable{u"جدول %1 در بانک اطلاعاتی %2 نیست.", u"There is no table %1 in the database %2.",
            u"لا يوجد جدول %1 في قاعدة البيانات %2."};

struct TableColumn {
    QString name;
    int type;  // SQL Server's number of the column's type
    // An identity column, which the server numbers itself; this need not be the primary key.
    bool isKey;
};

// Lists the columns in table order. Only user tables count, so a view of that name is reported as
// a missing table.
std::vector<TableColumn> columnsOf(Connection& catalog, const QString& table) {
    TZyQuery rows(&catalog);
    rows.ExecSQL(
        sql("Select name, xtype, status & 128 As numbered From syscolumns "
            "Where id In (Select id From sysobjects Where name=%u And xtype='U') Order By colid",
            table));
    std::vector<TableColumn> columns;
    for (; !rows.atEnd(); rows.next())
        columns.push_back({rows.text(u"name"), rows.integer(u"xtype"), rows.integer(u"numbered") != 0});
    if (columns.empty())
        throw sqlserver::Error(sqlserver::ErrorKind::Name, noTable.text().arg(table, catalog.catalog()));
    return columns;
}

// Casts only if the types differ and the target's type is listed: source 62 into target 56 gives a
// Cast as int. Other pairs are left to the server's own conversion.
QString valueFor(const TableColumn& target, int sourceType) {
    static const QHash<int, const char*> casts{
        {56, "int"},           {62, "Float"}, {104, "bit"}, {175, "NVarChar(Max)"}, {231, "NVarChar(Max)"},
        {239, "NVarChar(Max)"}};
    const char* type = target.type == sourceType ? nullptr : casts.value(target.type);
    return type ? sql("Cast(%i as %c)", target.name, type) : sql("%i", target.name);
}

// A blank condition gives no Where at all, so it means every row, for deleting as well as for
// copying.
QString where(const QString& condition) {
    return condition.trimmed().isEmpty() ? QString() : " Where " + condition;
}

// SQL order in which rows are copied. Unless the caller wants another, new keys follow the order of the old ones.
QString orderOf(const TableCopy& copy, const std::vector<TableColumn>& source) {
    if (!copy.orderBy.trimmed().isEmpty()) return " Order By " + copy.orderBy;
    const auto key = std::ranges::find(source, true, &TableColumn::isKey);
    // Keys that are brought along need no order.
    return key == source.end() || copy.keepsKeys ? QString() : sql(" Order By %i", key->name);
}

struct Insert {
    QString statement;
    // The server only takes keys from outside between these two statements; "": the copy brings none.
    QString keysOn = {}, keysOff = {};
};

Insert insertOf(Connection& source, Connection& target, const TableCopy& copy) {
    QHash<QString, int> sourceTypes;
    const std::vector<TableColumn> theirs = columnsOf(source, copy.table);
    for (const TableColumn& column : theirs) sourceTypes[column.name.toLower()] = column.type;
    QStringList names, values;
    bool bringsKeys = false;
    for (const TableColumn& column : columnsOf(target, copy.table)) {
        const auto type = sourceTypes.constFind(column.name.toLower());
        // A target column that the source lacks is left out of the Insert and gets its default or
        // null.
        if (type == sourceTypes.cend() || (column.isKey && !copy.keepsKeys)) continue;
        names += sql("%i", column.name);
        values += valueFor(column, *type);
        // Set only if the identity column really is in the list, since with IDENTITY_INSERT on the
        // server refuses an Insert that gives it no value.
        bringsKeys = bringsKeys || column.isKey;
    }
    if (names.isEmpty()) return {};
    const QString into = sql("%i.dbo.%i", target.catalog(), copy.table);
    const QString statement =
        sql("Insert Into %c(%c)\nSelect %c From %i.dbo.%i%c%c\n", into, names.join(", "), values.join(", "),
            source.catalog(), copy.table, where(copy.selected), orderOf(copy, theirs));
    if (!bringsKeys) return {statement};
    return {statement, sql("Set IDENTITY_INSERT %c ON\n", into), sql("Set IDENTITY_INSERT %c OFF\n", into)};
}

// Runs a copy. IDENTITY_INSERT is switched off even after a failure, since it belongs to the session and outlives a
// failed statement.
qint64 run(Connection& source, const Insert& insert) {
    if (insert.keysOn.isEmpty()) return source.run(insert.statement).rowsAffected;
    source.run(insert.keysOn);
    qint64 rows = 0;
    try {
        rows = source.run(insert.statement).rowsAffected;
    } catch (const sqlserver::Error&) {
        source.run(insert.keysOff);
        throw;
    }
    source.run(insert.keysOff);
    return rows;
}

}  // namespace

bool hasTable(Connection& catalog, const QString& table) {
    return catalog.select(sql("Select id From sysobjects Where name=%u And xtype='U'", table)).rowCount() > 0;
}

// The parentheses keep an Or inside its condition: "a=1 Or b=2" and "c=3" give "(a=1 Or b=2) And
// (c=3)".
QString allOf(const QStringList& conditions) {
    QStringList parts;
    for (const QString& condition : conditions)
        if (!condition.trimmed().isEmpty()) parts += u'(' + condition + u')';
    return parts.join(" And ");
}

qint64 copyTable(Connection& source, Connection& target, const TableCopy& copy) {
    // Within one catalog the Delete would remove rows before they could be read.
    if (sameName(source.catalog(), target.catalog()))
        throw sqlserver::Error(sqlserver::ErrorKind::Name, ownSource.text().arg(target.catalog()));
    // Built before the Delete, so a missing table throws while the target still has its rows.
    const Insert insert = insertOf(source, target, copy);
    sqlserver::Transaction transaction(target);
    target.run(sql("Delete From %i%c", copy.table, where(copy.deleted)));
    const qint64 rows = insert.statement.isEmpty() ? 0 : run(source, insert);
    transaction.commit();
    return rows;
}

QString copyStatement(Connection& source, Connection& target, const TableCopy& copy) {
    const Insert insert = insertOf(source, target, copy);
    return insert.keysOn + insert.statement + insert.keysOff;
}

// `condition` must not be empty, as it follows a fixed Where. `id` goes into the SQL as it stands:
// with "12", FactorId and Price are filled by Select 12,Price.
int archiveRows(Connection& books, const QString& table, const QString& archive, const QString& condition,
                const QString& id) {
    QStringList kept, names, values;
    // Lower case, because contains() distinguishes case.
    for (const TableColumn& column : columnsOf(books, archive)) kept += column.name.toLower();
    for (const TableColumn& column : columnsOf(books, table)) {
        if (!kept.contains(column.name.toLower())) continue;
        names += sql("%i", column.name);
        values += !id.isEmpty() && sameName(column.name, u"FactorId") ? id : names.last();
    }
    return TZyQuery(&books).RunSQL(sql("Insert Into %i(%c) Select %c From %i Where %c", archive, names.join(u','),
                                       values.join(u','), table, condition));
}

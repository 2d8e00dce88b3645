#include "UpdateScript.h"

#include "Schema.h"
#include "sqlserver/Server.h"

#include <QRegularExpression>

namespace {

QStringList columnsOf(QString block) {
    static const QRegularExpression comment(QStringLiteral("--[^\n]*"));
    block.remove(comment);
    QStringList columns{QString()};
    int depth = 0;
    for (const QChar character : std::as_const(block)) {
        if (character == QLatin1Char('(')) ++depth;
        if (character == QLatin1Char(')')) --depth;
        if (character == QLatin1Char(',') && depth == 0)
            columns << QString();
        else
            columns.last() += character;
    }
    for (QString& column : columns) column = column.simplified();
    return columns;
}

QString plain(QString name) {
    return name.remove(QLatin1Char('[')).remove(QLatin1Char(']'));
}

QString quoted(const QString& text) {
    return sqlserver::unicodeLiteral(text);
}

// New tables come whole; what the others should have goes into #Column, so that one look finds all that is missing.
QString addTables(const QString& text) {
    static const QRegularExpression table(QStringLiteral(R"(CREATE TABLE (\S+) \((.*?)\n\);)"),
                                          QRegularExpression::DotMatchesEverythingOption);
    QString script;
    for (auto found = table.globalMatch(text); found.hasNext();) {
        const auto match = found.next();
        const QString name = match.captured(1);
        const QStringList columns = columnsOf(match.captured(2));
        QStringList rows;
        for (const QString& column : columns) {
            if (column.contains(QLatin1String("PRIMARY KEY"))) continue;
            const bool fillsRows = column.contains(QLatin1String(" DEFAULT "));  // else those that exist stay null
            rows << QStringLiteral("(%1,%2,%3)")
                        .arg(quoted(plain(name)), quoted(plain(column.section(QLatin1Char(' '), 0, 0))),
                             quoted(fillsRows ? column + QStringLiteral(" WITH VALUES") : column));
        }
        script += QStringLiteral(
                      "if not exists (select * from sysobjects where name='%1' and xtype='U')\n"
                      "  CREATE TABLE %2 (%3)\ngo\n")
                      .arg(plain(name), name, columns.join(QStringLiteral(", ")));
        if (!rows.isEmpty())
            script += QStringLiteral("insert into #Column values %1\ngo\n").arg(rows.join(QLatin1Char(',')));
    }
    return script;
}

const QString beforeTables = QStringLiteral(
    "create table #Column (TableName nvarchar(128), ColumnName nvarchar(128), Definition nvarchar(400))\ngo\n");

const QString addColumns = QStringLiteral(R"(delete #Column where TableName + '.' + ColumnName in
  (select TABLE_NAME + '.' + COLUMN_NAME from INFORMATION_SCHEMA.COLUMNS)
declare @Table nvarchar(128), @Column nvarchar(128), @Definition nvarchar(400)
while exists (select * from #Column)
begin
  select top 1 @Table = TableName, @Column = ColumnName, @Definition = Definition from #Column
  exec ('ALTER TABLE [' + @Table + '] ADD ' + @Definition)
  delete #Column where TableName = @Table and ColumnName = @Column
end
drop table #Column
go
)");

QString addIndexes(const QString& text) {
    static const QRegularExpression index(QStringLiteral("CREATE (?:UNIQUE )?INDEX [^;]+;"));
    QString script;
    for (auto found = index.globalMatch(text); found.hasNext();)  // fails where it exists
        script += QStringLiteral("BEGIN TRY %1 END TRY BEGIN CATCH END CATCH\ngo\n").arg(found.next().captured());
    return script;
}

// Views, triggers and procedures hold no rows, so they are made anew.
struct Replacement {
    QString drop, create;
};

Replacement replaceObject(const QString& text) {
    static const QRegularExpression object(QStringLiteral(R"(^CREATE (VIEW|TRIGGER|PROCEDURE) (\w+))"),
                                           QRegularExpression::MultilineOption);
    const auto match = object.match(text);
    if (!match.hasMatch()) return {};
    return {QStringLiteral("if exists (select * from sysobjects where name='%2') DROP %1 %2\ngo\n")
                .arg(match.captured(1), match.captured(2)),
            text.mid(match.capturedStart()) + QStringLiteral("go\n")};
}

}  // namespace

QString updateScript(const QString& schemaFolder) {
    QString drops, tables, indexes, objects;
    for (const QString& file : scriptsOf(schemaFolder)) {
        for (const Batch& batch : batchesOf(file)) {
            tables += addTables(batch.text);
            indexes += addIndexes(batch.text);
            const auto [drop, create] = replaceObject(batch.text);
            drops.prepend(drop);  // the last first: views stand on views
            objects += create;
        }
    }
    return QStringLiteral("-- Brings an older company database up to date. Made by the build.\n") + drops +
           beforeTables + tables + addColumns + indexes + objects;
}

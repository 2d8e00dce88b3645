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

// The first attempt fails where there is one of that name, the second gives that one its new columns. Rows that a
// unique one refuses stay.
QString addIndexes(const QString& text) {
    static const QRegularExpression index(QStringLiteral("(CREATE (?:UNIQUE )?INDEX [^;]+);"));
    QString script;
    for (auto found = index.globalMatch(text); found.hasNext();)
        script += QStringLiteral(
                      "BEGIN TRY %1 END TRY BEGIN CATCH\n"
                      "  BEGIN TRY %1 WITH (DROP_EXISTING = ON) END TRY BEGIN CATCH END CATCH\nEND CATCH\ngo\n")
                      .arg(found.next().captured(1));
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

// Options and kinds of documents that came later. An option that stands in another group of the settings now goes there
// with its value: accounts among the default ones follow when they are moved. Code levels are the company's own: fewer
// of them are no gap.
QString addOptions(sqlserver::Connection& starter) {
    const QString columns = QStringLiteral(
        "DicCode, DicParent, DicType, DicModel, DicName, DicValue, DicValue2, DicCaption, DicCaption2, DicCaption3");
    const sqlserver::ResultSet options =
        starter.select(QStringLiteral("SELECT %1 FROM Dictionary WHERE DicModel IN ('Atype', 'Stype', 'Vtype') "
                                      "OR (DicModel IS NULL AND DicName NOT LIKE '%Level%')")
                           .arg(columns));
    QStringList rows;
    for (int row = 0; row < options.rowCount(); ++row) {
        QStringList values;
        for (int column = 0; column < options.columnCount(); ++column)
            values << (options.isNull(row, column) ? QStringLiteral("NULL") : quoted(options.text(row, column)));
        rows << u'(' + values.join(u',') + u')';
    }
    return QStringLiteral(
               "select %1 into #Option from Dictionary where 1=2\ninsert into #Option values %2\n"
               "insert into Dictionary (%1) select %1 from #Option o where not exists (select * from Dictionary d\n"
               "  where d.DicName=o.DicName or (o.DicName is null and d.DicModel=o.DicModel and d.DicValue=o.DicValue))\n"
               "update d set DicParent=o.DicParent, DicCode=o.DicCode, DicValue2=o.DicValue2, DicCaption=o.DicCaption,\n"
               "  DicCaption2=o.DicCaption2, DicCaption3=o.DicCaption3\n"
               "  from Dictionary d inner join #Option o on o.DicName=d.DicName where o.DicParent<>d.DicParent\n"
               "drop table #Option\ngo\n")
        .arg(columns, rows.join(QStringLiteral(",\n")));
}

}  // namespace

QString noteEdition(const QString& edition) {
    return QStringLiteral(
               "DELETE FROM Dictionary WHERE DicName='BooksEdition'\n"
               "INSERT INTO Dictionary (DicName, DicValue) VALUES ('BooksEdition', '%1')\n")
        .arg(edition);
}

QString updateScript(const QString& schemaFolder, sqlserver::Connection& starter, const QString& edition) {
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
    return QStringLiteral("-- Edition %1. Brings an older company database up to date.\n").arg(edition) + drops +
           beforeTables + tables + addColumns + objects + addOptions(starter) + QStringLiteral("-- Indexes\n") +
           indexes + noteEdition(edition);
}

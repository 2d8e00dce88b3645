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

// Temporary tables would else compare texts by the rules of the server, which may not be those of the database.
const QString beforeTables = QStringLiteral(
    "create table #Column (TableName nvarchar(128) collate database_default,\n"
    "  ColumnName nvarchar(128) collate database_default, Definition nvarchar(400) collate database_default)\ngo\n");

// Only tables are asked for their columns: a customer's view may stand on one of ours, which are gone at that moment.
const QString addColumns = QStringLiteral(R"(delete #Column where TableName + '.' + ColumnName in
  (select TABLE_NAME + '.' + COLUMN_NAME from INFORMATION_SCHEMA.COLUMNS
    where TABLE_NAME in (select TableName from #Column))
select TableName, ColumnName into #Added from #Column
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

// The first attempt gives an index of that name its new columns, and fails where there is none. Rows that a unique one
// refuses stay. But where there is no room or another program writes all the time, the script has to run again.
QString addIndexes(const QString& text) {
    static const QRegularExpression index(QStringLiteral("(CREATE (?:UNIQUE )?INDEX [^;]+);"));
    QString script;
    for (auto found = index.globalMatch(text); found.hasNext();)
        script += QStringLiteral(
                      "DECLARE @Reason nvarchar(2000)\n"
                      "BEGIN TRY %1 WITH (DROP_EXISTING = ON) END TRY BEGIN CATCH\n"
                      "  BEGIN TRY %1 END TRY BEGIN CATCH\n"
                      "    SET @Reason = ERROR_MESSAGE()\n"
                      "    IF ERROR_NUMBER() IN (823, 1105, 1205, 1222, 9002) RAISERROR('%s', 16, 1, @Reason)\n"
                      "  END CATCH\nEND CATCH\ngo\n")
                      .arg(found.next().captured(1));
    return script;
}

// Views, triggers and procedures hold no rows, so they are made anew: whatever has the name of one of this program's
// objects goes, unless it is a table. A text that changes by this is kept, since somebody may have written it here.
struct Object {
    QString name, create;
};

std::vector<Object> objectsOf(const QString& text) {
    static const QRegularExpression table(QStringLiteral("CREATE TABLE (\\S+) ")),
        object(QStringLiteral("^CREATE (?:VIEW|TRIGGER|PROCEDURE) (\\w+)"), QRegularExpression::MultilineOption);
    if (const auto match = object.match(text); match.hasMatch())
        return {{match.captured(1), text.mid(match.capturedStart()) + QStringLiteral("go\n")}};
    std::vector<Object> tables;
    for (auto found = table.globalMatch(text); found.hasNext();)
        tables.push_back({plain(found.next().captured(1)), {}});
    return tables;
}

const QString dropObjects =
    QStringLiteral(R"(create table #Own (Place int identity(1,1), ObjectName nvarchar(128) collate database_default)
go
insert into #Own (ObjectName) values %1
go
select o.name as ObjectName, m.definition as Definition into #Before
  from sysobjects o inner join #Own w on w.ObjectName=o.name inner join sys.sql_modules m on m.object_id=o.id
go
declare @Name nvarchar(128), @Kind nvarchar(10)
while exists (select * from sysobjects o inner join #Own w on w.ObjectName=o.name where o.xtype in ('V', 'P', 'TR'))
begin
  select top 1 @Name = o.name, @Kind = case o.xtype when 'V' then 'VIEW' when 'P' then 'PROCEDURE' else 'TRIGGER' end
    from sysobjects o inner join #Own w on w.ObjectName=o.name where o.xtype in ('V', 'P', 'TR') order by w.Place desc
  exec ('DROP ' + @Kind + ' [' + @Name + ']')
end
go
)");

const QString keepChanged = QStringLiteral(R"(insert into ReplacedObjects (ObjectName, Definition)
  select ObjectName, Definition from #Before b where not exists (select * from sysobjects o
    inner join sys.sql_modules m on m.object_id=o.id where o.name=b.ObjectName and m.definition=b.Definition)
drop table #Before
drop table #Own
go
)");

// Options, their groups and kinds of documents that came later. An option that stands in another group of the settings
// now goes there with its value: accounts among the default ones follow when they are moved. So does one whose number
// is another option's now, since a save of the settings knows them by number. A default account that
// these books don't have stays open, so that nothing is posted to it. Who keeps goods where
// the services are today has none. Who keeps rates works with foreign currencies.
// Code levels are the company's own: fewer of them are no gap.
QString addOptions(sqlserver::Connection& starter) {
    const QString columns = QStringLiteral(
        "DicCode, DicParent, DicType, DicModel, DicName, DicValue, DicValue2, DicCaption, DicCaption2, DicCaption3");
    const sqlserver::ResultSet options =
        starter.select(QStringLiteral("SELECT %1 FROM Dictionary WHERE DicModel IN ('Atype', 'Stype', 'Vtype') "
                                      "OR (DicModel IS NULL AND (DicName NOT LIKE '%Level%' OR DicParent = 2))")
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
               "update #Option set DicValue='' where (DicParent=1400 or DicName in ('CodePishA','ChkDAT','ChkPAT')) and not exists\n"
               "  (select * from Subject where SubjectCode=DicValue)\n"
               "update #Option set DicValue='' where DicName='ServiceGroup'\n"
               "  and exists (select * from Material where MaterialCode like DicValue+'%') and not exists (select * from Material\n"
               "    where MaterialCode=DicValue and (MaterialName like N'%خدمات%' or MaterialName like '%service%'))\n"
               "update #Option set DicValue='yes' where DicName='UseCurrencies' and exists (select * from ExchangeBasic\n"
               "  where isnull(BaseCurrency, 0)=0 and isnull(ExchangeCodeNow, 0)<>0)\n"
               "insert into Dictionary (%1) select %1 from #Option o where not exists (select * from Dictionary d\n"
               "  where d.DicName=o.DicName or (o.DicName is null and d.DicModel=o.DicModel and d.DicValue=o.DicValue)\n"
               "    or (o.DicParent=2 and d.DicParent=2 and d.DicCode=o.DicCode))\n"
               "update d set DicParent=o.DicParent, DicCode=o.DicCode, DicValue2=o.DicValue2, DicCaption=o.DicCaption,\n"
               "  DicCaption2=o.DicCaption2, DicCaption3=o.DicCaption3\n"
               "  from Dictionary d inner join #Option o on o.DicName=d.DicName where o.DicParent<>d.DicParent\n"
               "    or (o.DicCaption>'' and isnull(d.DicCaption, '')='')\n"
               "    or (o.DicCode<>d.DicCode and exists (select * from #Option n where n.DicCode=d.DicCode))\n"
               "drop table #Option\ngo\n")
        .arg(columns, rows.join(QStringLiteral(",\n")));
}

// Lists of document kinds that production joined later.
const QString addKinds = QStringLiteral(
    "update Dictionary set DicValue=DicValue+'-113' where DicName in ('InputType','LastFiii') and DicValue<>''\n"
    "  and '-'+DicValue+'-' not like '%-113-%'\ngo\n");

// Services count in no stock any more: the trigger takes the signs from whatever is written.
const QString takeServicesOut = QStringLiteral(
    "update FactorRow set FCountSign=0 where FCountSign<>0 and exists (select s.Codes from Services s where MaterialCode like s.Codes)\n"
    "go\n");

// Rows that deliver an order or take an invoice's goods back didn't say of which of several lines with their item: it
// is the one with their price.
const QString nameLines = QStringLiteral(R"(update FactorRow set LineId=FacCode where LineId is null and SType=1
  and AType in (9,11,16,39) and cast(FactorNum as nvarchar(20)) in (select FC17 from FactorRow where FC17>'' and LineTaken is null)
  and exists (select * from FactorRow o where o.FactorId=FactorRow.FactorId and o.MaterialCode=FactorRow.MaterialCode
    and o.FacCode<>FactorRow.FacCode)
update FactorRow set LineTaken=(select min(o.LineId) from FactorRow o where o.SanadYear=FactorRow.SanadYear and o.SType=1
    and o.AType=case FactorRow.AType when 9 then 39 when 11 then 16 else FactorRow.AType-1 end
    and o.FactorNum=case when FactorRow.FC17 not like '%[^0-9]%' and len(FactorRow.FC17)<10 then cast(FactorRow.FC17 as int) end
    and o.MaterialCode=FactorRow.MaterialCode
    and case when o.FiEx<>0 and FactorRow.FiEx<>0 then o.FiEx-FactorRow.FiEx else o.Fi-FactorRow.Fi end=0)
  where FC17>'' and LineTaken is null and SType=1 and AType in (9,10,11,12)
go
)");

// Whoever types "bank", "cash" or «مبيعات» means these accounts or others that the old names hid.
QString renameAccounts() {
    constexpr struct {
        const char *code, *before, *now;
    } accounts[] = {{"102002", "Main bank", "Bank"},
                    {"110001", "Shop till", "Cash till"},
                    {"304", "ضريبة القيمة المضافة على المبيعات", "ضريبة المخرجات"},
                    {"107", "ضريبة القيمة المضافة على المشتريات", "ضريبة المدخلات"}};
    const QString columns = QStringLiteral(
        "SubjectName FullName ParentName NLevel0 NLevel1 NLevel2 NLevel3 NLevel4 NLevel5 NLevel6 NLevel7");
    QString script;
    for (const auto& [code, before, now] : accounts) {
        QStringList changes;
        for (const QString& column : columns.split(QLatin1Char(' ')))
            changes << QStringLiteral("%1=case when %1=%2 then %3 else %1 end")
                           .arg(column, quoted(QString::fromUtf8(before)), quoted(QString::fromUtf8(now)));
        for (const char* table : {"Subject", "SubjectF"})
            script += QStringLiteral("update %1 set %2 where SubjectCode like '%3%'\n")
                          .arg(QLatin1String(table), changes.join(QStringLiteral(", ")), QLatin1String(code));
    }
    return script + QStringLiteral("go\n");
}

// Pieces went out and came back under the word of whoever saved, but are looked for under the first language's.
QString renameKindsOfPieces() {
    QString script;
    for (const char* role : {"F", "BF"})
        script +=
            QStringLiteral(
                "update s set ATypeText%1=d.DicCaption from Serial s inner join Dictionary d on d.DicModel='Atype'\n"
                "  and d.DicValue=cast(s.AType%1 as nvarchar(10)) and d.DicCaption>'' and s.ATypeText%1>''\n"
                "  and s.ATypeText%1 in (d.DicCaption2, d.DicCaption3)\n")
                .arg(QLatin1String(role));
    return script + QStringLiteral("go\n");
}

// What earlier programs didn't write. Stored payroll sheets keep the brackets of now. Final papers count as closed by
// their age until the next opening (-1), which knows the option and the day. Tax brackets with this sum are still the
// samples that came with the books.
const QString fillIn = QStringLiteral(R"(declare @Year int
select @Year = min(SanadYear) from PayrollLine
while @Year is not null
begin
  exec KeepBrackets @Year
  select @Year = min(SanadYear) from PayrollLine where SanadYear > @Year
end
if exists (select * from #Added where TableName='Sanads' and ColumnName='KindBefore')
  update Sanads set KindBefore=-1 where SanadKind=3
if exists (select * from #Added where TableName='Factor' and ColumnName='KindBefore')
  update Factor set KindBefore=-1 where FactorKind=1
if exists (select * from #Added where TableName='Serial' and ColumnName='PurchaseId')
  update Serial set PurchaseId=(select min(r.FactorId) from FactorRow r where r.SanadYear=Serial.ActiveYear and r.SType=1
    and r.AType=11 and r.FactorNum=Serial.FactorNumK and r.MaterialCode=Serial.MaterialCode) where FactorNumK<>0 and ATypeK=11
if exists (select * from #Added where TableName='Tax' and ColumnName='IsSample')
  update Tax set IsSample=1 where (select sum(t.MinRls*t.Per) from Tax t where t.ActiveYear=Tax.ActiveYear)=23000000000
drop table #Added
go
)");

}  // namespace

QString updateScript(const QString& schemaFolder, sqlserver::Connection& starter) {
    QString tables, indexes, objects;
    QStringList names;
    for (const QString& file : scriptsOf(schemaFolder)) {
        for (const Batch& batch : batchesOf(file)) {
            tables += addTables(batch.text);
            indexes += addIndexes(batch.text);
            for (const auto& [name, create] : objectsOf(batch.text)) {
                names += u'(' + quoted(name) + u')';
                objects += create;
            }
        }
    }
    return dropObjects.arg(names.join(u',')) + beforeTables + tables + addColumns + objects + keepChanged +
           addOptions(starter) + addKinds + takeServicesOut + nameLines + renameAccounts() + renameKindsOfPieces() +
           fillIn + QStringLiteral("-- Indexes\n") + indexes;
}

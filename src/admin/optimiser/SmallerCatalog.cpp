/*
 * Builds a reduced copy of the main catalog by backup and restore, checks it against the original
 * and swaps it in. makeSmallerCatalog() first writes the chosen definitions to the table
 * SelectObjects, then clones the whole catalog and deletes the rest in the clone, so the clone
 * carries the list of what it should hold. checkCopy() uses that list to tell which rows must
 * still agree, and runs before companies are listed and again before the swap. Replacing and
 * bringing back both go through replaceCatalog(), which keeps the former catalog as a file.
 */
#include "admin/optimiser/SmallerCatalog.h"

#include "admin/backup/Restore.h"
#include "admin/definitions/MarkedNames.h"
#include "admin/definitions/Reachable.h"
#include "admin/optimiser/WordNames.h"
#include "admin/tables/TableCopy.h"
#include "catalog/menus/Menus.h"
#include "session/Texts.h"
#include "sqlserver/Server.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/values/Texts.h"

#include <QDateTime>
#include <QDir>
#include <QTemporaryDir>

using sqlserver::Connection;
using sqlserver::ResultSet;

namespace {

constexpr Phrase noSuchForm{u"فرمی با نام «%1» وجود ندارد.", u"No definition is named \"%1\".",
                            u"لا يوجد نموذج باسم «%1»."},
    noDatabase{u"بانک اطلاعاتی پیدا نشد %1", u"There is no database %1", u"لا توجد قاعدة البيانات %1"},
    noCompany{u"هیچ شرکتی با این فرم‌های شروع باز نمی‌شود.",
              u"No company opens with these start forms.", u"لا تفتح أي شركة بنماذج البدء هذه."},
    differs{u"جدول %1 در بانک بهینه با بانک اصلی یکی نیست. عملیات را دوباره شروع کنید.",
            u"The table %1 of the copy differs from the main catalog's. Start again.",
            u"الجدول %1 في النسخة يختلف عن القاعدة الأصلية. ابدأ من جديد."},
    notHere{
        u"بهینه سازی تنها برای بانک‌هایی است که روی همین رایانه‌اند.",
        u"Only databases on this computer can be optimised.", u"لا تحسن إلا القواعد الموجودة على هذا الحاسوب."};

// ObjectIDs of definitions that every smaller catalog keeps.
const DefinitionIds fixedStartSet{2467, 2665, 1141, 1142, 1143, 1144, 1145, 1147, 1146, 1148, 1149,
                                  1150, 1151, 1152, 68,   290,  110,  53,   553,  4469, 2125};

// Turns a failed precondition into an exception whose text is meant for the user. The text is
// built even if the condition holds, since it is an ordinary argument.
void require(bool holds, const QString& otherwise) {
    if (!holds) throw std::runtime_error(otherwise.toStdString());
}

// Every statement passed here must name its result column V, as the values are read by that name.
QStringList column(Connection& catalog, const QString& statement) {
    return TZyQuery(&catalog).ExecSQL(statement, "V");
}

// first() needs no check for an empty list: Count(*) without grouping gives one row even for an
// empty table.
int countOf(Connection& catalog, const char* table) {
    return column(catalog, sql("Select Count(*) V From %i", table)).first().toInt();
}

// The server writes its backups here while this program sets permissions on the same paths, so a
// server without a known data folder is refused.
QDir databaseFolder(Connection& main) {
    require(!main.server().dataFolder().isEmpty(), notHere);
    return QDir(main.server().dataFolder()).absolutePath();
}

QDir keptFolder(Connection& main) {
    return databaseFolder(main).filePath("replaced");
}

// Gives a copy of the main catalog the original's file permissions, since it holds the users' passwords, too.
void closeLikeCatalog(Connection& main, const QString& copy) {
    QFile::setPermissions(copy, QFile::permissions(fileOfDatabase(main.catalog())));
}

// WITH INIT overwrites backups already in the file instead of appending to them. The permissions
// can only be set afterwards, when the file exists.
void backUp(Connection& main, const QString& catalog, const QString& file) {
    main.server().connect()->run(sql("BACKUP DATABASE %i TO DISK = %u WITH INIT", catalog, file));
    closeLikeCatalog(main, file);
}

// WITH REPLACE lets the backup of one catalog overwrite another: the main catalog's goes over the
// copy, and later the copy's over the main catalog.
void restore(Connection& main, const QString& catalog, const QString& file) {
    main.server().connect()->run(sql("RESTORE DATABASE %i FROM DISK = %u WITH REPLACE", catalog, file));
}

// Unites the fixed definitions, those that the company's documents need and, if the table
// SelectObjectsOption exists, those listed there by number or by name. A definition that matches
// both ways counts once, since the result is a set.
DefinitionIds alwaysKept(Connection& main, const QString& relatedDatabase) {
    require(main.server().hasCatalog(relatedDatabase), noDatabase.text().arg(relatedDatabase));
    DefinitionIds ids = fixedStartSet + definitionsInBooks(*main.server().connect(relatedDatabase));
    if (!hasTable(main, "SelectObjectsOption")) return ids;
    for (const QString& id : column(main,
                                    "Select o.ObjectID V From Objects o, SelectObjectsOption s "
                                    "Where o.ObjectID=s.objectid Or o.Name=s.name"))
        ids += id.toInt();
    return ids;
}

void listSelected(Connection& main, const DefinitionIds& ids, const QHash<QString, QString>& places) {
    if (!hasTable(main, "SelectObjects")) {
        main.run(
            "Create Table SelectObjects (ID int IDENTITY(1,1) PRIMARY KEY, ObjectID int, "
            "[Name] nvarchar(100) NOT NULL, NameP nvarchar(800))");
    }
    // Emptying and refilling belong to one transaction, so that a failure midway doesn't leave
    // half a list.
    sqlserver::Transaction whole(main);
    main.run("Truncate Table SelectObjects");
    for (const QString& name : definitionNames(main, ids)) {
        main.run(
            sql("Insert Into SelectObjects (ObjectID,Name,NameP) Select ObjectID,Name,%u From Objects Where Name=%u",
                places.value(name.toLower()), name));
    }
    whole.commit();
}

// Chooses the definitions that the smaller catalog keeps. Names are searched in two ways: words of events alone would
// miss printed layouts, tabs and names such as "Main:Picker".
DefinitionIds selectDefinitions(Connection& main, const CopyRequest& request) {
    for (const QString& name : request.startForms)
        require(!column(main, sql("Select Name V From Objects Where Name=%u", name)).isEmpty(),
                noSuchForm.text().arg(name));
    // Filled by the rule below while neededDefinitions() runs, so listSelected() must come after
    // it. The keys are in lower case, and the first place found for a word stays.
    QHash<QString, QString> places;
    const NameRule words = [&](const TDualList& object, const auto& fields, const auto& menus) {
        QStringList names = markedNames(object, fields, menus);
        for (const auto& [word, place] : wordsOfEvents(object, fields, menus)) {
            names += word;
            if (!places.contains(word.toLower())) places[word.toLower()] = place;
        }
        return names;
    };
    // The search starts from names, so the numbers of the definitions that are always kept are
    // turned into names first.
    const QStringList start = definitionNames(main, alwaysKept(main, request.relatedDatabase)) + request.startForms;
    const DefinitionIds ids = neededDefinitions(main, start, words);
    listSelected(main, ids, places);
    return ids;
}

// SQL condition for the rows of a table that the smaller copy must have.
QString expectedRows(const QString& table) {
    // Both sides of the comparison read the list in the copy, not their own. Rows of definitions
    // that were left out on purpose therefore don't count as differences; tables not treated here
    // must agree in full.
    static const QStringList ofDefinitions{"Objects", "ObjectRows", "ObjectDoc", "MenuDesign"};
    if (ofDefinitions.contains(table, Qt::CaseInsensitive))
        return sql("ObjectID In (Select ObjectID From %i.dbo.SelectObjects)", SmallerCatalog);
    if (sameName(table, u"MenuProgram"))
        return sql("AppForm In (Select Name From %i.dbo.SelectObjects)", SmallerCatalog);
    return QStringLiteral("1=1");
}

// Compares by position, so both results must come in the same order. The sizes are checked first,
// which keeps the loops within both results.
bool areEqual(const ResultSet& one, const ResultSet& other) {
    if (one.rowCount() != other.rowCount() || one.columnCount() != other.columnCount()) return false;
    for (int row = 0; row < one.rowCount(); ++row)
        for (int field = 0; field < one.columnCount(); ++field)
            if (one.text(row, field) != other.text(row, field)) return false;
    return true;
}

void checkCopy(Connection& main) {
    require(main.server().hasCatalog(SmallerCatalog), noDatabase.text().arg(SmallerCatalog));
    Connection copy(main.server(), SmallerCatalog);
    const QStringList tables = column(main, "Select name V From sysobjects Where xtype='U' Order By name");
    // All tables are looked up before any rows are read, so a missing table is reported without a
    // long comparison.
    for (const QString& table : tables) require(hasTable(copy, table), differs.text().arg(table));
    for (const QString& table : tables) {
        const QString rows = sql("Select * From %i Where %c Order By 1", table, expectedRows(table));
        require(areEqual(main.select(rows), copy.select(rows)), differs.text().arg(table));
    }
    // Equal rows aren't enough: if no entry of MenuProgram has its start form in the copy, no
    // company could be opened after the swap.
    require(!column(copy, "Select AppForm V From MenuProgram Where AppForm In (Select Name From Objects)").isEmpty(),
            noCompany);
}

// Restores a backup over the main catalog, and returns the file that keeps the former catalog. If the backup holds
// something else, the former catalog is put back.
QString replaceCatalog(Connection& main, const QString& file) {
    // The stamp runs from the year down to milliseconds with fixed widths, so sorting by name is
    // sorting by time. lastReplacedCatalog() depends on this.
    const QString stamp = QDateTime::currentDateTime().toString(u"yyyyMMdd-HHmmss-zzz");
    const QString kept = keptFolder(main).filePath(main.catalog() + u'-' + stamp + ".bak");
    backUp(main, main.catalog(), kept);
    try {
        restore(main, main.catalog(), file);
    } catch (const sqlserver::Error&) {
        // Nothing was replaced, so the new file must not be offered later as a former catalog.
        QFile::remove(kept);
        throw;
    }
    forgetMenus();
    try {
        // The counts are thrown away. Reading them only proves that the restored database has the
        // tables of a main catalog; an error here leads to the restore below.
        for (const char* table : {"Objects", "Users", "MenuProgram"}) countOf(main, table);
    } catch (const sqlserver::Error&) {
        restore(main, main.catalog(), kept);
        throw;
    }
    return kept;
}

}  // namespace

CopySize makeSmallerCatalog(Connection& main, const CopyRequest& request) {
    // Lies in the server's data folder because the server itself writes the backup. The folder and
    // the backup in it vanish when the function ends, by an exception too.
    const QTemporaryDir work(databaseFolder(main).filePath("copy-XXXXXX"));
    require(work.isValid(), work.errorString());
    // Must precede the backup: it fills SelectObjects, which the copy has to contain for
    // checkCopy().
    const DefinitionIds kept = selectDefinitions(main, request);
    request.progress(40);
    backUp(main, main.catalog(), work.filePath("whole.bak"));
    restore(main, SmallerCatalog, work.filePath("whole.bak"));
    closeLikeCatalog(main, fileOfDatabase(SmallerCatalog));
    request.progress(60);
    // Opened only now, since the restore above replaces the whole database. From here on the
    // deletions touch the copy alone.
    Connection copy(main.server(), SmallerCatalog);
    keepDefinitions(copy, kept);
    copy.run(sql("DBCC SHRINKDATABASE (%i, 10)", SmallerCatalog));
    request.progress(80);
    return {countOf(copy, "Objects"), countOf(main, "Objects")};
}

// The check comes first, so a missing or outdated copy throws instead of giving a misleading list.
// IsNull is needed because in SQL a sum with NULL is NULL, which would lose the whole line.
QStringList companiesLeftOut(Connection& main) {
    checkCopy(main);
    return column(main,
                  sql("Select Distinct IsNull(Company,'')+' '+IsNull(YearName,'')+' ('+AppForm+')' V From MenuProgram "
                      "Where AppPath<>'' And AppForm<>'' And MenuNum Not In (Select MenuNum From %i.dbo.MenuProgram)",
                      SmallerCatalog));
}

QString putSmallerCatalogInPlace(Connection& main) {
    const QTemporaryDir work(databaseFolder(main).filePath("copy-XXXXXX"));
    require(work.isValid(), work.errorString());
    // Checked again although companiesLeftOut() did so, since the main catalog may have changed
    // while the user was being asked.
    checkCopy(main);
    backUp(main, SmallerCatalog, work.filePath("smaller.bak"));
    const QString kept = replaceCatalog(main, work.filePath("smaller.bak"));
    try {
        main.server().connect()->run(sql("DROP DATABASE %i", SmallerCatalog));
    } catch (const sqlserver::Error&) {  // a copy that is left over does no harm: the next run writes over it
    }
    return kept;
}

// The catalog that is replaced here is kept as well. Taking the newest file each time thus
// switches back and forth: the first call brings back the full catalog, the next one the smaller.
QString putCatalogBack(Connection& main, const QString& keptFile) {
    return replaceCatalog(main, keptFile);
}

QString lastReplacedCatalog(Connection& main) {
    const QFileInfoList files = keptFolder(main).entryInfoList({main.catalog() + "-*.bak"}, QDir::Files, QDir::Name);
    return files.isEmpty() ? QString() : files.last().filePath();
}

#include "admin/years/CompanyDatabases.h"

#include "admin/backup/LeftOutFiles.h"
#include "admin/backup/Restore.h"
#include "admin/backup/ServerBackup.h"
#include "admin/backup/TravellingTables.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/ListedName.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/PasswordHash.h"
#include "session/FileLock.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "sqlserver/catalogs/CatalogFile.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QScopeGuard>

namespace {

constexpr Phrase badName{u"«%1» نام درستی برای بانک اطلاعاتی نیست.", u"\"%1\" can't be the name of a database.",
                         u"«%1» لا يصلح اسما لقاعدة بيانات."},
    databaseExists{u"بانک اطلاعاتی %1 از قبل وجود دارد.", u"The database %1 exists already.",
                   u"قاعدة البيانات %1 موجودة من قبل."},
    noCodeLeft{u"امکان ایجاد شرکت جدید وجود ندارد", u"No further company can be made: all codes are taken",
               u"لا يمكن إنشاء شركة أخرى"},
    leftOver{u"بانک اطلاعاتی ناتمام %1 حذف نشد: %2", u"The unfinished database %1 could not be deleted: %2",
             u"تعذر حذف قاعدة البيانات غير المكتملة %1: %2"},
    beingMade{
        u"برنامه دیگری همین حالا بانک اطلاعاتی %1 را می‌سازد یا حذف می‌کند.",
        u"Another program is making or deleting the database %1 right now.",
        u"برنامج آخر ينشئ قاعدة البيانات %1 أو يحذفها الآن."},
    inUse{u"بانک اطلاعاتی %1 باز است و حذف نمی‌شود.",
          u"The database %1 is open and can't be deleted.", u"قاعدة البيانات %1 مفتوحة ولا يمكن حذفها."};

[[noreturn]] void fail(const QString& reason) {
    throw sqlserver::Error(sqlserver::ErrorKind::Name, reason);
}

// SQL behind RESTORE that names new files for the restored database. A SQL Server would otherwise use the files of the
// original. Empty: the server has no table sysfiles, and names the files after the database.
QString filesBeside(const QString& from, const QString& to) {
    const auto origin = DmLocal().server().connect(from);
    TZyQuery files(origin.get());
    try {
        files.ExecSQL("Select name, filename From sysfiles Order By fileid");
    } catch (const sqlserver::Error&) {
        return {};
    }
    QStringList moves;
    for (; !files.atEnd(); files.next()) {
        const QString path = files.text(u"filename").trimmed();
        const QString folder = path.left(std::max(path.lastIndexOf(u'\\'), path.lastIndexOf(u'/')) + 1);
        moves += sql("MOVE %u TO %u", files.text(u"name").trimmed(),
                     folder + to + u'_' + QString::number(files.recNo()) + u'.' + path.section(u'.', -1));
    }
    return moves.isEmpty() ? QString() : " WITH " + moves.join(", ");
}

void refuseTaken(const QString& database) {
    if (DmLocal().server().hasCatalog(database)) fail(databaseExists.text().arg(database));
}

// Drops a database, if there is one. A SQL Server drops none that is in use, so the connection that the year script
// leaves on new books is moved away first.
void dropDatabase(const QString& database) {
    const sqlserver::Connection* second = DmHesab().secondDatabase();
    if (second && sameName(second->catalog(), database)) DmHesab().openNewDataBase(QStringLiteral("master"));
    if (DmLocal().server().hasCatalog(database)) DmLocal().server().connect()->run(sql("DROP DATABASE %i", database));
}

// SQL condition on Dictionary for the mark of unfinished books. Books have the mark while a program creates, deletes or
// replaces them. If that was broken off, the mark tells so later.
QString unfinishedMark(const QString& database) {
    return sql("DicName='UnfinishedBooks' And DicValue=%u", database);
}

void mark(const QString& database, const char* work, sqlserver::Connection& catalog = DmLocal().connection()) {
    catalog.run(
        sql("Insert Into Dictionary(DicName,DicValue,DicValue2) Values('UnfinishedBooks',%u,%s)", database, work));
}

bool isMarked(const QString& database, const char* work) {
    const QString marks = sql("Select 1 From Dictionary Where DicValue2=%s And %c", work, unfinishedMark(database));
    return DmLocal().connection().select(marks).rowCount() > 0;
}

const QString lockEnding = QStringLiteral(".unfinished");

// Path of the lock file that a program holds while it creates or deletes books; empty with a server in the network.
QString lockOfBooks(const QString& database) {
    const QString folder = DmLocal().server().dataFolder();
    return folder.isEmpty() ? folder : folder + u'/' + database + lockEnding;
}

void requireHeld(const FileLock& lock, const QString& database) {
    if (!lock.isHeld()) fail(beingMade.text().arg(database));
}

// Path of the backup of the open books from which new ones are made. On a server in the network the file stays, and is
// written over by the company's next one. Companies have files of their own, since two users may create books at the
// same time.
QString copyOfOrigin(const QString& database) {
    return booksAreOnServer() ? QStringLiteral("NewCo-%1.Bak").arg(yearDatabaseName(DmHesab().ServerDatabase, {}))
                              : QStringLiteral("CashFiles\\NewCo-%1.Bak").arg(database);
}

void removeCopyOfOrigin(const QString& database) {
    if (booksAreOnServer()) return;
    for (const char* part : {"", ".part"}) QFile::remove(mappedPath(copyOfOrigin(database)) + QLatin1String(part));
}

// File of a company's database; empty with a server in the network.
QString fileOfBooks(const QString& database) {
    const QString folder = DmLocal().server().dataFolder();
    return folder.isEmpty() ? folder : folder + u'/' + database + QStringLiteral("_data.mdf");
}

// Throws if the new database's file already holds books, left by an earlier installation or copied here by hand.
void refuseUnknownFile(const QString& database) {
    const QString file = fileOfBooks(database);
    if (!file.isEmpty() && QFile::exists(file) && !sqlserver::CatalogFile(file, {}).isEmpty())
        fail(databaseExists.text().arg(file));
}

bool isOfAnotherDatabase(const QString& file) {
    const QString owners = sql("Select name From master.dbo.sysdatabases Where filename=%s", file);
    return DmLocal().server().connect()->select(owners).rowCount() > 0;
}

// Deletes books with their file, also a file that the server doesn't know as a database. The caller must hold the
// books' lock.
void removeBooks(const QString& database) {
    dropDatabase(database);
    const QString file = fileOfBooks(database);
    if (file.isEmpty() || isOfAnotherDatabase(file)) return;
    sqlserver::CatalogFile::removeUnfinished(file);
    sqlserver::CatalogFile::remove(file, {});
}

void takeAway(const QString& database) {
    removeBooks(database);
    DmLocal().connection().run("Delete From Dictionary Where " + unfinishedMark(database));
}

// Deletes unfinished books. If that fails, the user is told, and the next start tries again, if the books are local.
void dropOrTell(const QString& database, FileLock& lock) {
    try {
        takeAway(database);
    } catch (const sqlserver::Error& error) {
        lock.keepFile();
        ShowInfoBox(leftOver.text().arg(database, reasonOf(error)));
    }
}

void finishDeletion(const QString& database) {
    removeBooks(database);
    sqlserver::Transaction transaction(DmLocal().connection());
    DmLocal().connection().run(sql("Delete From MenuProgram Where AppPath=%u", database));
    DmLocal().connection().run("Delete From Dictionary Where " + unfinishedMark(database));
    transaction.commit();
}

// Deletes the empty books of a new installation, once a restore has brought the former one. Entries of that name in the
// list of companies stay: they may stand for books whose backup is yet to be restored.
void finishReplacement(const QString& database) {
    if (!DmLocal().server().hasCatalog(database) || areEmpty(*DmLocal().server().connect(database)))
        return takeAway(database);
    DmLocal().connection().run("Delete From Dictionary Where " + unfinishedMark(database));
}

void finish(const QString& database) {
    removeCopyOfOrigin(database);
    if (isMarked(database, "deletion"))
        finishDeletion(database);
    else if (isMarked(database, "replacement"))
        finishReplacement(database);
    else if (areUnfinished(database))
        takeAway(database);
}

// Adds new books to the list of companies, by copies of the open books' entries: a new year for the same users, a new
// company for the current user's group. Several entries get a separator before them.
void offerBooks(const NewBooks& books) {
    TZyQuery query = mainQuery();
    const Session& now = session();
    const QString owner = query.ExecSQLScaler(
        sql("Select ParentCode From MenuProgram Where MenuNum=%n", now.ActiveMenuNum), "ParentCode");
    QStringList sources =
        query.ExecSQL(sql("Select MenuNum From MenuProgram Where ParentCode=%n And AppPath=%u And Application<>'-' And "
                          "(YearName=%s Or MenuNum=%n) Order By Sorting",
                          owner, now.ActiveAppPath, now.ActiveYear, now.ActiveMenuNum),
                      "MenuNum");
    const bool separated = sources.size() > 1;
    if (separated) sources.prepend(sources.first());
    const QString users = books.companyCode.isEmpty()
                              ? sql("u.U11 In (Select o.ParentCode From MenuProgram o Where o.AppPath=%u And "
                                    "(o.YearName=%s Or o.MenuNum=%n))",
                                    now.ActiveAppPath, now.ActiveYear, now.ActiveMenuNum)
                              : sql("u.ParentCode=%n", now.CurrentUserGroup);
    int sorting = query.ExecSQLScaler("Select Max(Sorting) As Highest From MenuProgram", "Highest").toInt();
    sqlserver::Transaction transaction(DmLocal().connection());
    query.RunSQL(sql("Delete From MenuProgram Where AppPath=%u", books.database));
    for (int index = 0; index < sources.size(); ++index) {
        query.RunSQL(
            sql("Insert Into MenuProgram(ParentCode,AppId,Application,AppForm,AppImage,MenuFont,MenuFontSize,"
                "MenuFontStyle,MenuFontColor,ComActive,Company,CoName,YearName,AppPath,Sorting) "
                "Select u.U11,m.AppId,%c,m.AppForm,m.AppImage,m.MenuFont,m.MenuFontSize,m.MenuFontStyle,"
                "m.MenuFontColor,m.ComActive,%u,%u,%s,%u,%n From MenuProgram m, Users u "
                "Where m.MenuNum=%n And %c",
                QString(separated && index == 0 ? "'-'" : "m.Application"), books.company, books.companyCode,
                books.year, books.database, ++sorting, sources[index], users));
    }
    query.RunSQL("Delete From Dictionary Where " + unfinishedMark(books.database));
    transaction.commit();
}

}  // namespace

bool isDatabaseName(const QString& name) {
    static const QRegularExpression plain(QStringLiteral("\\A[A-Za-z0-9_]{1,100}\\z"));
    return plain.match(name).hasMatch();
}

QString freeCompanyCode(const QString& current, const QString& year) {
    const QString prefix = current.contains(u"voksimple", Qt::CaseInsensitive) ? QStringLiteral("VokSimple")
                           : current.contains(u"vok", Qt::CaseInsensitive)     ? QStringLiteral("Vok")
                                                                               : current;
    const QStringList listed =
        mainQuery().ExecSQL("Select CoName As Name From MenuProgram Union Select AppPath From MenuProgram", "Name");
    for (int index = 0; index < 100; ++index) {
        const QString code = prefix + QString(index / 26 + 1, QChar(u'A' + index % 26));
        // A code is taken as soon as a listed database begins with it: a year that is left of a deleted company would
        // pass for the new company's.
        const bool isTaken = std::ranges::any_of(
            listed, [&](const QString& name) { return name.startsWith(code, Qt::CaseInsensitive); });
        if (!isTaken && !DmLocal().server().hasCatalog(code + year) &&
            !QFile::exists(fileOfBooks(code + year)))  // books may lie here that no list knows
            return code;
    }
    fail(noCodeLeft);
}

bool areUnfinished(const QString& database) {
    const QString marks =
        sql("Select 1 From Dictionary Where %c And Not Exists(Select * From MenuProgram Where AppPath=%u)",
            unfinishedMark(database), database);
    return DmLocal().connection().select(marks).rowCount() > 0;
}

void dropUnfinished(const QString& database) {
    const FileLock lock(lockOfBooks(database));
    requireHeld(lock, database);
    takeAway(database);
}

bool areEmpty(sqlserver::Connection& books) {
    return std::ranges::all_of(
        std::initializer_list<const char*>{"Sanads", "Factor", "Documents"},
        [&](const char* table) { return books.select(sql("Select Top 1 * From %i", table)).rowCount() == 0; });
}

void dropWithCatalog(const QString& database, const QString& nextCatalog, const std::function<void()>& replace) {
    FileLock lock(lockOfBooks(database));
    requireHeld(lock, database);
    useBackupFile(nextCatalog, [&](sqlserver::Connection& next) { mark(database, "replacement", next); });
    replace();
    dropOrTell(database, lock);
}

void finishBooks() {
    const QString folder = DmLocal().server().dataFolder();
    if (folder.isEmpty()) return;
    for (const QString& file : QDir(folder).entryList({u'*' + lockEnding}, QDir::Files)) {
        const QString database = file.chopped(lockEnding.size());
        FileLock lock(lockOfBooks(database));
        if (!lock.isHeld()) continue;
        try {
            finish(database);
        } catch (const sqlserver::Error& error) {
            lock.keepFile();
            ShowInfoBox(leftOver.text().arg(database, reasonOf(error)));
        }
    }
}

void createBooks(const NewBooks& books, const std::function<void()>& fill) {
    if (!isDatabaseName(books.database)) fail(badName.text().arg(books.database));
    refuseTaken(books.database);
    FileLock lock(lockOfBooks(books.database));
    requireHeld(lock, books.database);
    const QString from = DmHesab().ServerDatabase, file = copyOfOrigin(books.database);
    const bool onServer = booksAreOnServer();
    if (!onServer && areUnfinished(books.database)) takeAway(books.database);
    refuseUnknownFile(books.database);
    const auto cleanUp = qScopeGuard([&] { removeCopyOfOrigin(books.database); });
    DmLocal().server().connect()->run(sql("BACKUP DATABASE %i TO DISK = %u WITH INIT", from, file));
    // Another station may have made books of this name meanwhile: a failure below would delete them.
    refuseTaken(books.database);
    mark(books.database, "creation");
    try {
        const QString moves = onServer ? filesBeside(from, books.database) : QString();
        DmLocal().server().connect()->run(sql("RESTORE DATABASE %i FROM DISK = %u%c", books.database, file, moves));
        if (!onServer) QFile::setPermissions(fileOfDatabase(books.database), QFile::permissions(fileOfDatabase(from)));
        // An older year's own option may say less than the newest one's, which holds there.
        if (!session().UserControlOff)
            setRights(*DmLocal().server().connect(books.database), optionText(u"UserControl"));
        fill();
        offerBooks(books);
    } catch (const std::exception&) {
        dropOrTell(books.database, lock);
        throw;
    }
}

void deleteBooks(const QString& database) {
    if (sameName(database, DmLocal().connection().catalog()) ||
        (DmHesab().isOpen() && sameName(database, DmHesab().ServerDatabase)))
        fail(inUse.text().arg(database));
    const FileLock lock(lockOfBooks(database));
    requireHeld(lock, database);
    leaveRightsBehind(database);
    noteFilesOfDeletedBooks(database);
    mark(database, "deletion");
    try {
        finishDeletion(database);
    } catch (const std::exception&) {
        DmLocal().connection().run("Delete From Dictionary Where " + unfinishedMark(database));
        throw;
    }
}

bool supervisorAgrees() {
    const QString typed = askValue(
        {.title = Phrase{u"کد مسئول را وارد نمائید", u"Enter a supervisor's password", u"أدخل كلمة مرور المشرف"},
         .label = Phrase{u"کد مسئول", u"Password", u"كلمة المرور"},
         .secret = true});
    for (QString stored : mainQuery().ExecSQL("Select U2 From Users Where U15=1", "U2"))
        if (!typed.isEmpty() && acceptPassword(typed, stored)) return true;
    ShowInfoBox(messageText(messages::notValid));
    return false;
}

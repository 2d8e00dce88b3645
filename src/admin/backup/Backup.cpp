/*
 * Makes backups of the company's books, tests them and opens them for a restore.
 * BackupCompanyDatabase() packs the database and the attachments into an archive in a temporary
 * work folder, then copies it to the chosen folder, or to the program's own when that fails. If
 * the books are on a server, the server writes the backup and no archive is packed.
 * TestBackupFile() extracts such an archive and restores it into the scratch database. An archive
 * with a password must go through unlock() before its books are extracted. The remembered folders
 * of users and restores share one marker, a line for each.
 */
#include "admin/backup/Backup.h"

#include "admin/backup/CatalogBeside.h"
#include "admin/backup/LeftOutFiles.h"
#include "admin/backup/Restore.h"
#include "admin/backup/ServerBackup.h"
#include "admin/backup/TravellingTables.h"
#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/PasswordHash.h"
#include "dialogs/BackgroundWait.h"
#include "dialogs/pictures/Attachments.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/UserPath.h"
#include "session/WholeFile.h"
#include "sheets/ZipArchive.h"
#include "sqlserver/catalogs/ForeignCatalog.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <utility>

namespace {

constexpr Phrase noAttachments{
    u"امکان تهیه نسخه پشتیبان از فایلهای پیوست وجود ندارد[مسیر فایلهای پیوست پیدا نشد] ، لطفاً به تنظیمات نرم افزار مراجعه نمائید.",
    u"The attached files can't be backed up: their folder was not found. Please correct it in the settings.",
    u"تعذر نسخ الملفات المرفقة: لم يتم العثور على مجلدها. يرجى مراجعة الإعدادات."};
constexpr Phrase unreadableFiles{
    u"حساب کاربری شما در این رایانه اجازهٔ خواندن این فایل‌های پیوست را ندارد. این پشتیبان آن‌ها را کم دارد (%1):\n\u2066%2\u2069",
    u"Your account on this computer may not read these attached files, so this backup lacks them (%1):\n%2",
    u"لا يحق لحسابك في هذا الحاسوب قراءة هذه الملفات المرفقة، لذلك ليست في هذه النسخة (%1):\n\u2066%2\u2069"};
constexpr Phrase noRoom{u"جهت انتقال فایل پشتیبان فضای کافی وجود ندارد", u"There is not enough space for the backup",
                        u"لا توجد مساحة كافية للنسخة الاحتياطية"};
constexpr Phrase testFailed{u"خطا در تست فایل پشتیبان",
                            u"The backup failed its test and can't be relied on. Make another one",
                            u"فشل اختبار النسخة الاحتياطية فلا تعتمد عليها. خذ نسخة أخرى"};
constexpr Phrase testImpossible{u"امکان تست اطلاعات وجود ندارد", u"There is no backup to test",
                                u"لا توجد نسخة احتياطية للاختبار"};
constexpr Phrase passwordWarning{
    u"کاربر محترم: در انتخاب رمز عبور دقت نمائید، در صورتی که رمز عبور خود را فراموش نمائید، فایل پشتیبان شما به هیچ عنوان قابل بازیابی نمی باشد.",
    u"Dear User , Be CareFull About The Password You Will Choose !",
    u"عزيزي المستخدم: انتبه عند اختيار كلمة المرور، فإن نسيتها تعذرت استعادة النسخة الاحتياطية."};
constexpr Phrase keptElsewhere{
    u"انتقال فایل پشتیبان به مسیر انتخابی انجام نشد. فایل در این مسیر نگهداری گردید: \u2066%1\u2069",
    u"The backup could not be written to the chosen folder. It was kept here: %1",
    u"تعذر نقل النسخة الاحتياطية إلى المجلد المحدد. تم حفظها هنا: \u2066%1\u2069"};
constexpr Phrase booksAlone{
    u"در پوشهٔ انتخابی تنها دفترها جا شد، بدون تصویرها و فایل‌های پیوست. پشتیبان کامل در این مسیر است: \u2066%1\u2069",
    u"The chosen folder took the books alone, without pictures and scans. The whole backup was kept here: %1",
    u"لم يتسع المجلد المحدد إلا للدفاتر، دون الصور والملفات المرفقة. النسخة الكاملة محفوظة هنا: \u2066%1\u2069"};

// The company's name as a part of a backup's file name. A file name holds 255 bytes, and a Persian letter takes two, so
// a long name is cut.
QString companyInName() {
    constexpr int mostBytes = 120;
    QString company = optionText(u"CorporationName").left(mostBytes);
    // 120 Persian letters are 240 bytes, so letters go until 60 are left. A high surrogate at the
    // end is half a character and goes too.
    while (company.toUtf8().size() > mostBytes || (!company.isEmpty() && company.back().isHighSurrogate()))
        company.chop(1);
    return company.trimmed();
}

// Gives for example Books-14020115-093005-Firm. originOf() finds the database name by the eight
// and six digits between hyphens, so their form must stay.
QString backupName() {
    const QDateTime now = QDateTime::currentDateTime();
    const QString day = StripChar(DateToCalendarText(now), u"/"), time = now.toString(QStringLiteral("HHmmss"));
    QString name = session().CurrentDatabaseName + u'-' + day + u'-' + time + u'-' + companyInName();
    if (isSet(Marker::Sql2008)) name += QLatin1String("2008");
    static const QRegularExpression notInNames(QStringLiteral("[/\\\\:*?\"<>|\\x00-\\x1f]"));
    return name.replace(notInNames, QStringLiteral("_"));
}

// Folder whose files go into the backup: the one that a script names, else the company's. Empty: the folder doesn't
// exist. The user is told, unless it is the program's own folder, which comes with the first attachment.
QString attachmentsToTake(const QString& wanted) {
    const bool ofScript = !wanted.trimmed().isEmpty();
    const QString folder = ofScript ? userPath(wanted) : attachmentFolder();
    if (QDir(folder).exists()) return folder;
    if (ofScript || !optionText(u"FormVideo").isEmpty()) ShowInfoBox(noAttachments);
    return {};
}

QString newPassword() {
    if (backupState().BackupPasswordMode != u"password") return {};
    ShowInfoBox(passwordWarning);
    return keysOfPassword(services().backupQuestions->newPassword());
}

struct Packed {
    QString archive;
    QStringList unreadable;  // attachments that it lacks
};

// Packs books and attachments into an archive in the work folder. This runs on a thread of its own, so it must open no
// window.
Packed pack(const QString& name, const QString& attachments, const QString& password, const QDir& work) {
    const QString books = work.filePath(name + QStringLiteral(".Tmp"));
    const QString packed = work.filePath(name + QStringLiteral(".Zip"));
    // The database is written to a file first, and the travelling tables are added to that file.
    // Only then is it packed, or they would be missing from the archive.
    mainQuery().RunSQL(sql("BACKUP DATABASE %i TO DISK=%s", DmHesab().ServerDatabase, books));
    addTravellingTables(books);
    QStringList unreadable;
    ZipArchive archive(packed, ZipArchive::Write);
    // Only the outer archive gets the password. The one with the attachments has none of its own,
    // so checkAttachments() can open it once it is extracted.
    archive.setPassword(password);
    // booksEntry() finds the database by this ending and wants exactly one such entry.
    archive.add(books, name + QStringLiteral(".Tmp"));
    if (!attachments.isEmpty()) {
        const QString files = work.filePath(AttachmentsEntry);
        ZipArchive inner(files, ZipArchive::Write);
        // The company's folder of attachments may hold files of other companies, too, which are left out. A different
        // folder, which a script names, is packed whole.
        const bool isShared = QDir(attachments) == QDir(attachmentFolder());
        unreadable = inner.addFolder(attachments, isShared ? filesOfCompany() : std::nullopt);
        const bool isEmpty = inner.entries().isEmpty();  // finish() writes no file for an empty archive
        inner.finish();
        if (!isEmpty) archive.add(files, AttachmentsEntry);
    }
    archive.finish();
    return {packed, unreadable};
}

// Copies the finished archive into the backup folder, under a free name, and returns its path there.
QString deliver(const QString& archive, const QString& folder, const QString& name, const QString& password) {
    const QString target = freeFileName(folder, name, QStringLiteral(".Vok"));
    waitWithWindows([&] { copyToDisk(archive, target); });
    keepCatalogBeside(target, password);
    return target;
}

// Backup folders are lines of a file (Marker::BackupFolder): line 0 is the supervisors', line 1 all other users', and
// line 2 that of the last restore, until a backup is made.
constexpr qsizetype lineOfRestore = 2;
qsizetype lineOfUser() {
    return session().CurrentUserSupervisor == 1 ? 0 : 1;
}

void keepFolder(qsizetype line, const QString& folder) {
    QStringList folders = markerLines(Marker::BackupFolder);
    if (folders.value(line) == folder) return;
    folders.resize(std::max(folders.size(), line + 1));
    folders[line] = folder;
    setMarker(Marker::BackupFolder, folders.join(u'\n'));
}

[[noreturn]] void failNoBackup() {
    throw sqlserver::Error(sqlserver::ErrorKind::Storage, messageText(messages::notValid));
}

// Creates the folder for a backup, unless the folder above is missing, too: its disk may not be connected. In the data
// folder, all missing folders are created.
void makeFolder(const QString& folder) {
    if (folder.startsWith(dataRoot() + u'/') || QFileInfo(folder).dir().exists()) QDir().mkpath(folder);
}

// Tables that books of every version have must be in the backup, else this throws. Views in place of tables are
// refused, since a prepared view might never end.
void checkBooks(sqlserver::Connection& books) {
    constexpr std::pair<const char*, const char*> needed[] = {
        {"Dictionary", "DicCode,DicName,DicValue,DicValue2,DicModel,DicCaption"},
        {"Subject", "SubjectCode,SubjectName,ParentCode"},
        {"Sanads", "SanadYear,SanadNum"},
        {"Documents", "SanadYear,SanadNum,SubjectCode,Bedehkar,Bestankar"},
        {"Factor", "FactorId,FactorNum,FactorDate"},
        {"FactorRow", "FactorId"},
    };
    // Year and MenuDesign may be missing from the books, but if they are there they must not be
    // views. That is why they are not among the needed tables.
    QStringList names{u"N'Year'"_qs, u"N'MenuDesign'"_qs};
    for (const auto& [table, columns] : needed) names += sql("%u", table);
    const QString views = sql("Select name From sysobjects Where xtype='V' And name In (%c)", names.join(u','));
    if (books.select(views).rowCount() > 0) failNoBackup();
    // Reading one row is enough: a missing table or column makes the statement fail, while an
    // empty table passes.
    for (const auto& [table, columns] : needed) books.run(sql("Select top 1 %c from %i", columns, table));
    books.run(QStringLiteral("IF OBJECT_ID('MenuDesign') IS NOT NULL Select top 1 MenuCode,Opt from MenuDesign"));
}

// Name of the database file in the archive. It is known by its ending, since the rest may differ from the backup's
// name.
QString booksEntry(const ZipArchive& backup) {
    const QStringList entries =
        backup.entries().filter(QRegularExpression(QStringLiteral("^[^/\\\\]+\\.[Tt][Mm][Pp]$")));
    if (entries.size() != 1) failNoBackup();
    return entries.first();
}

// Attachments are an archive within the archive, so they are extracted to a file before their own
// entries can be checked. A backup without them passes.
void checkAttachments(const ZipArchive& backup, const QString& scratchFile) {
    if (!backup.entries().contains(AttachmentsEntry)) return;
    backup.extract(AttachmentsEntry, scratchFile);
    ZipArchive(scratchFile, ZipArchive::Read).check();
}

}  // namespace

BackupState& backupState() {
    static BackupState state;
    return state;
}

QString chosenBackupFolder() {
    const QStringList folders = markerLines(Marker::BackupFolder);
    const QString own = folders.value(lineOfUser()).trimmed();
    return own.isEmpty() ? folders.value(0).trimmed() : own;
}

void keepBackupFolder(const QString& folder) {
    // A folder that equals the one offered isn't stored. So a user without a line of his own goes
    // on following the supervisors' folder when they change it.
    if (folder != chosenBackupFolder()) keepFolder(lineOfUser(), folder);
}

QString folderOfLatestBackup() {
    const QString restored = markerLines(Marker::BackupFolder).value(lineOfRestore), own = chosenBackupFolder();
    if (!restored.isEmpty() && QFileInfo(restored).isDir()) return restored;
    return own.isEmpty() ? QDir::homePath() : userPath(own);
}

void keepRestoreFolder(const QString& folder) {
    keepFolder(lineOfRestore, folder);
}

QString workFolder() {
    const QDir place(mappedPath(QStringLiteral("CashFiles")));
    place.mkpath(QStringLiteral("."));
    const QDateTime yesterday = QDateTime::currentDateTime().addDays(-1);
    // Clears work folders that an interrupted run left behind. Those changed within the last day
    // are spared, since their work may still be going on.
    for (const QFileInfo& left : place.entryInfoList({QStringLiteral("Books-??????")}, QDir::Dirs))
        if (left.lastModified() < yesterday) QDir(left.filePath()).removeRecursively();
    return place.filePath(QStringLiteral("Books-XXXXXX"));
}

// Questions come first, then the packing, then the delivery. When the chosen folder can't take the
// archive, the whole one is kept in the program's own folder, and the chosen one gets a second try
// with the books alone. made.file ends as the path of the archive that the chosen folder took, or
// else of the whole one.
MadeBackup BackupCompanyDatabase(const QString& folder) {
    MadeBackup made;
    const QString wanted = folder.trimmed().isEmpty() ? optionText(u"FormBackup") : folder;
    if (booksAreOnServer()) {
        // The server writes the file itself, so no archive is packed here and made.password stays
        // empty.
        const QString name = backupName();
        waitWithWindows([&] { made.file = backUpOnServer(wanted, name); });
        keepCatalogOnServer(made.file);
        tellOfLeftOutFiles({});
        return made;
    }
    // This and newPassword() may open windows, so both must come before pack(), which runs on a
    // thread that may not.
    const QString attachments = attachmentsToTake(backupState().BackupAttachmentFolder);
    made.password = newPassword();

    const QTemporaryDir work(workFolder());
    // The parent of the temporary folder. A backup kept here outlives `work`, which is removed
    // with its contents at the end.
    const QString ownFolder = QFileInfo(work.path()).path();
    const QString name = backupName();
    Packed packed;
    waitWithWindows([&] { packed = pack(name, attachments, made.password, QDir(work.path())); });

    const QString target = wanted.isEmpty() ? ownFolder : userPath(wanted);
    makeFolder(target);
    // Takes `packed` by reference, so the second call below delivers the smaller archive that has
    // replaced the first.
    const auto deliverToTarget = [&] {
        if (!hasRoom(target, QFileInfo(packed.archive).size()))
            throw sqlserver::Error(sqlserver::ErrorKind::Storage, noRoom);
        made.file = deliver(packed.archive, target, name, made.password);
    };
    try {
        deliverToTarget();
    } catch (const sqlserver::Error& error) {
        // The whole archive is stored before anything smaller is tried, because the next pack()
        // uses the same file names in `work`. If this copy fails as well, the error leaves the
        // function.
        const QString whole = deliver(packed.archive, ownFolder, name, made.password);
        const Phrase* told = &booksAlone;
        try {
            // Without attachments there is nothing to leave out, so this goes straight to the
            // catch below.
            if (!hasAttachments(ZipArchive(packed.archive, ZipArchive::Read))) throw sqlserver::Error(error);
            // Only the path is replaced. The list of unreadable files stays, since it belongs to
            // the whole backup.
            waitWithWindows([&] { packed.archive = pack(name, {}, made.password, QDir(work.path())).archive; });
            deliverToTarget();
        } catch (const sqlserver::Error&) {
            made.file = whole;
            told = &keptElsewhere;
        }
        ShowInfoBox(told->text().arg(ownFolder) + u'\n' + reasonOf(error));
    }
    if (const QStringList& lacked = packed.unreadable; !lacked.isEmpty())
        ShowInfoBox(unreadableFiles.text().arg(lacked.size()).arg(lacked.mid(0, mostNamed).join(u'\n')));
    tellOfLeftOutFiles(attachments);
    return made;
}

void showFailure(const QString& text, const sqlserver::Error& reason) {
    if (dynamic_cast<const PasswordGivenUp*>(&reason)) return;
    if (lacksRoom(reason)) return ShowInfoBox(reasonOf(reason));  // a full disk doesn't mean that the backup is faulty
    ShowInfoBox(reason.message() == text ? text : text + u'\n' + reasonOf(reason));
}

void copyToDisk(const QString& from, const QString& to) {
    const auto fail = [](const QFileDevice& file) {
        throw sqlserver::Error(sqlserver::ErrorKind::Storage,
                               file.fileName() + QLatin1String(": ") + file.errorString());
    };
    QFile source(from);
    WholeFile target(to);
    if (!source.open(QIODevice::ReadOnly)) fail(source);
    if (!target.open(QIODevice::WriteOnly)) fail(target);
    // Copies 1 << 20 bytes, one MiB, at a time, so a large backup needn't fit into memory. Before
    // the end of the file an empty part means a read error, and a short write, as on a full disk,
    // fails too.
    while (!source.atEnd()) {
        const QByteArray part = source.read(1 << 20);
        if (part.isEmpty()) fail(source);
        if (target.write(part) != part.size()) fail(target);
    }
    if (!target.commit()) fail(target);
}

// Asks again until a password fits. The result is the one that opened the archive, or empty if no
// question was needed. An empty answer throws PasswordGivenUp.
QString unlock(ZipArchive& backup, const QString& file) {
    QString password;
    while (backup.isLocked()) {
        const QString typed = services().backupQuestions->password(QFileInfo(file).fileName());
        if (typed.isEmpty()) throw PasswordGivenUp();
        // One typed text can stand for several passwords, which are tried in turn until one opens
        // the archive.
        for (const QString& meant : passwordsMeant(typed)) {
            backup.setPassword(password = meant);
            if (!backup.isLocked()) break;
        }
    }
    return password;
}

QString extractBooks(const ZipArchive& backup, const QString& folder) {
    // The extracted file gets a second name, because writeAnew() reads it and writes the result as
    // books.tmp. The checks then run on the rewritten file, which is the one returned.
    const QString books = QDir(folder).filePath(QStringLiteral("books.tmp")), unpacked = books + u".foreign"_qs;
    backup.extract(booksEntry(backup), unpacked);
    // `Dictionary` gets indexes made from its rows: a prepared index could hide risky settings from later checks.
    sqlserver::writeAnew(unpacked, books, {QStringLiteral("Dictionary")});
    QFile::remove(unpacked);
    useBackupFile(books, checkBooks);
    return books;
}

QString nameOfBooks(const ZipArchive& backup) {
    return QFileInfo(booksEntry(backup)).completeBaseName();
}

// "Shop-2-14020115-093005-Firm.Tmp" gives Shop-2: the shortest start before a stamp is taken,
// hyphens included. A name without a stamp gives empty text.
QString originOf(const ZipArchive& backup) {
    static const QRegularExpression stamped(QStringLiteral("^(.+?)-\\d{8}-\\d{6}-"));
    return stamped.match(booksEntry(backup)).captured(1).trimmed();
}

void restoreScratchDatabase(const QString& books) {
    // The check comes first, so books that fail it leave the scratch database as it was.
    useBackupFile(books, checkBooks);
    freeScratchDatabase();
    mainQuery().RunSQL(sql("RESTORE DATABASE %i FROM DISK = %s", ScratchDatabase, books));
}

void freeScratchDatabase() {
    const QFileInfo file(fileOfDatabase(ScratchDatabase));
    // Only a file that this account can't read or write is removed, for example one made by a
    // different account. RESTORE can then create it anew.
    if (!file.exists() || (file.isReadable() && file.isWritable())) return;
    // SQLite keeps -wal and -shm files beside a database. They belong to the old one and must go
    // with it.
    for (const char* part : {"", "-wal", "-shm"}) QFile::remove(file.filePath() + QLatin1String(part));
}

// Tests a backup by restoring it into the scratch database. If the books are on a server, the
// server verifies its own file instead.
BackupTest TestBackupFile(const MadeBackup& made) {
    if (!booksAreOnServer() && !QFileInfo::exists(made.file)) {
        ShowInfoBox(testImpossible);
        return BackupTest::Failed;
    }
    try {
        if (booksAreOnServer()) {
            waitWithWindows([&] { verifyOnServer(made.file); });
            return BackupTest::Passed;
        }
        const QTemporaryDir work(workFolder());
        ZipArchive backup(made.file, ZipArchive::Read);
        // The known password is tried first, so unlock() asks only if it doesn't fit.
        backup.setPassword(made.password);
        unlock(backup, made.file);
        const auto restoreAll = [&](const std::atomic_bool& isGivenUp) {
            const QString books = work.filePath(QStringLiteral("books.tmp"));
            // This program has just made the backup, so the books aren't written anew as extractBooks() does.
            backup.extract(booksEntry(backup), books);
            // Giving up is looked for between the long steps, so the scratch database isn't
            // touched if the user gave up during the extraction.
            if (!isGivenUp) restoreScratchDatabase(books);
            if (!isGivenUp) checkAttachments(backup, work.filePath(AttachmentsEntry));
        };
        if (!waitOrGiveUp(restoreAll)) return BackupTest::GivenUp;
    } catch (const sqlserver::Error& error) {
        showFailure(testFailed, error);
        return BackupTest::Failed;
    }
    // Set only after the restore and the check of the attachments, so the name points to books
    // that passed the test.
    backupState().NewDataBaseName = ScratchDatabase;
    return BackupTest::Passed;
}

#include "admin/backup/Restore.h"

#include "admin/backup/AttachmentsBeside.h"
#include "admin/backup/Backup.h"
#include "admin/backup/CatalogBeside.h"
#include "admin/backup/ForeignCode.h"
#include "admin/backup/LeftOutFiles.h"
#include "admin/backup/RestoredBooks.h"
#include "admin/backup/ServerBackup.h"
#include "admin/backup/TravellingTables.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/ListedName.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/AtWork.h"
#include "dialogs/BackgroundWait.h"
#include "dialogs/pictures/Attachments.h"
#include "posting/Reminders.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/UserPath.h"
#include "sheets/ZipArchive.h"
#include "toolkit/values/Texts.h"

#include <QDateTime>
#include <QDir>
#include <QTemporaryDir>

namespace {

constexpr int steps = 4;
constexpr Phrase attachmentTitle{u"بازیابی اطلاعات", u"Restore attachments", u"استعادة المرفقات"};
constexpr Phrase attachmentsFailed{u"خطا در بازیابی فایل پشتیبان", u"The attachments could not be restored",
                                   u"تعذرت استعادة المرفقات"};
constexpr Phrase noAttachmentFolder{
    u"امکان بازیابی نسخه پشتیبان وجود ندارد[مسیر فایلهای پیوست پیدا نشد] ، لطفاً به تنظیمات نرم افزار مراجعه نمائید.",
    u"The attachments can't be restored: their folder was not found. Please correct it in the settings.",
    u"تعذرت استعادة المرفقات: لم يتم العثور على مجلدها. يرجى مراجعة الإعدادات."};

constexpr Phrase replaceBooks{u"پشتیبان: %1\nبه جای: %2\n%3آیا ادامه می دهید؟",
                              u"The backup holds: %1\nIt replaces: %2\n%3Do you want to go on?",
                              u"النسخة الاحتياطية: %1\nتحل محل: %2\n%3هل تريد المتابعة؟"},
    willBeGone{u"اطلاعات کنونی پاک می شود؛ رونوشتی از آن کنار دفاتر تازه می ماند. ",
               u"What is there now will be gone; a copy of it stays beside the new books. ",
               u"ستُحذف البيانات الحالية، وتبقى نسخة منها بجانب الدفاتر الجديدة. "},
    foreignAttachments{
        u"پشتیبان: %1\nشرکت باز: %2\nفایل های پیوست این پشتیبان به شرکت باز افزوده شود؟",
        u"The backup holds: %1\nOpen is: %2\nAdd the attachments of this backup to those of the open company?",
        u"النسخة الاحتياطية: %1\nالشركة المفتوحة: %2\nهل تضاف مرفقات هذه النسخة إلى الشركة المفتوحة؟"};

constexpr Phrase ofOtherYear{
    u"این پشتیبان از سال مالی %1 است که اینجا دفتر جداگانه دارد. نخست آن سال را باز کنید (F4) و سپس آن را بازگردانید.",
    u"This backup is of the fiscal year %1, which has books of its own here. Open that year first (F4), then restore it.",
    u"هذه النسخة للسنة المالية %1 التي لها دفاتر خاصة بها هنا. افتح تلك السنة أولا (F4) ثم استعدها."};

constexpr Phrase withoutUsers{
    u"کاربران و فرم های رایانهٔ قبلی برنگشت. تنها حساب ها برگردانده می شود.",
    u"The users and forms of the former computer could not be brought back. Only the books are restored.",
    u"تعذرت استعادة المستخدمين والنماذج من الحاسوب السابق. تستعاد الحسابات فقط."};

constexpr Phrase withoutAttachments{u"این پشتیبان فایل پیوست ندارد.", u"This backup holds no attachments.",
                                    u"هذه النسخة الاحتياطية لا تحتوي على مرفقات."};

constexpr Phrase othersKept{
    u"فایل‌های دیگری همنام پیوست‌های این پشتیبان اینجا بود. رونوشت آن‌ها با این نام‌ها مانده است:\n\u2066%1\u2069",
    u"Other files had the names of attachments in this backup. Copies of them are kept as:\n%1",
    u"كانت هنا ملفات أخرى بأسماء مرفقات هذه النسخة. حُفظت نسخ منها بهذه الأسماء:\n\u2066%1\u2069"};

constexpr Phrase noCompanyOpen{
    u"نخست شرکت را انتخاب کنید؛ اگر باز نشود، بازیابی پیشنهاد می‌شود.",
    u"Choose the company first. If it can't be opened, the restore is offered.",
    u"اختر الشركة أولا. إن تعذر فتحها تُعرض الاستعادة."};

constexpr Phrase notWithServer{
    u"با سرور شبکه، پشتیبان تنها به جای اطلاعات همان شرکت بازیابی می‌شود.",
    u"With a server in the network, a backup can only be restored in place of its company's books.",
    u"مع خادم الشبكة لا تُستعاد النسخة الاحتياطية إلا مكان بيانات شركتها."};

constexpr Phrase formerNotKept{
    u"اطلاعات کنونی را نمی‌توان کنار دفاتر تازه نگه داشت: %1\nبا این همه بازیابی شود؟",
    u"What is there now can't be kept beside the new books: %1\nRestore all the same?",
    u"لا يمكن الاحتفاظ بالبيانات الحالية بجانب الدفاتر الجديدة: %1\nهل تستعاد رغم ذلك؟"};

bool mayReplaceBooks(const QString& restored, const BooksOwner& replaced, const QString& database) {
    QString loss = replaced.isRead ? willBeGone.text() : QString();
    if (const QString people = peopleInBooks(database); !people.isEmpty())
        loss = (loss + u'\n' + people).trimmed() + u'\n';
    return confirm(replaceBooks.text().arg(restored, replaced.text(), loss), {}, BoxIcon::Warning);
}

// Asks for a backup file; "": none was chosen. After a lost computer the next company's backup lies beside the last
// one.
QString chooseBackup(const QString& title) {
    const QString file = services().backupQuestions->chooseFile(title, folderOfLatestBackup());
    if (!QFileInfo::exists(file)) return {};
    keepRestoreFolder(QFileInfo(file).path());
    return file;
}

// Restores books into a database. If its file is new, it becomes as closed to the computer's other accounts as the main
// catalog's file.
void replaceDatabase(const QString& database, const QString& books) {
    const bool isNew = !QFile::exists(fileOfDatabase(database));
    DmLocal().server().connect()->run(sql("RESTORE DATABASE %i FROM DISK = %s", database, books));
    if (isNew) QFile::setPermissions(fileOfDatabase(database), QFile::permissions(fileOfDatabase("VOK")));
}

void moveDatabaseFile(const QString& from, const QString& to) {
    for (const char* part : {"", "-wal", "-shm"}) {
        QFile::remove(to + QLatin1String(part));
        QFile::rename(from + QLatin1String(part), to + QLatin1String(part));
    }
}

// Copies a database's file with its latest changes. False: a part of the file can't be read, or the disk is full.
bool copyDatabaseFile(const QString& from, const QString& to) {
    const QString log = QStringLiteral("-wal");  // ending of the file with the latest changes
    return QFile::copy(from, to) && (!QFile::exists(from + log) || QFile::copy(from + log, to + log));
}

QString placeForFormer(const QString& file) {
    return file + QDateTime::currentDateTime().toString(QStringLiteral("'.damaged-'yyyyMMdd-HHmmsszzz"));
}

// Tells whether the database in the file `next` has every row, view and procedure of the one in `former`. Tables are
// counted before they are compared, since comparing large ones takes long and mostly something was added.
bool holdsAllOf(const QString& former, const QString& next) {
    bool holds = true;
    try {
        useBackupFile(next, [&](sqlserver::Connection& books) {
            books.run(sql("EXEC sp_attach_db @dbname = 'Former', @filename1 = %u", former));
            const auto finds = [&](const QString& lost) { return books.select(lost).rowCount() > 0; };
            QStringList lost{
                "Select Top 1 * From (Select definition From Former.sys.sql_modules Except Select definition From "
                "Books.sys.sql_modules) d"};
            const sqlserver::ResultSet tables = books.select("Select name From Former.dbo.sysobjects Where xtype='U'");
            for (int row = 0; row < tables.rowCount(); ++row) {
                const QString name = tables.text(row, 0);
                // A backup's day is written into the books (DateBackup) only after the backup is made.
                const QString table = sql("dbo.%i", name) +
                                      (sameName(name, u"Dictionary") ? " Where IsNull(DicName,'')<>'DateBackup'" : "");
                lost.prepend(sql("Select 1 Where (Select Count(*) From Former.%c)>(Select Count(*) From Books.%c)",
                                 table, table));
                lost +=
                    sql("Select Top 1 * From (Select * From Former.%c Except Select * From Books.%c) r", table, table);
            }
            holds = std::ranges::none_of(lost, finds);
            books.run("EXEC sp_detach_db 'Former'");
        });
    } catch (const sqlserver::Error&) {  // a table of `former` is missing in `next`, or has another number of columns
        return false;
    }
    return holds;
}

// Replaces the open books by those of a backup. `lastYear`, the database of the year before, is named in the backup
// first, since the program may end right after the restore. If the restore fails, `former`, the copy of the present
// books, is deleted: each try would leave one.
void replaceOpenBooks(const QString& database, const QString& books, const QString& lastYear, const QString& former) {
    try {
        useBackupFile(books, [&](sqlserver::Connection& copy) { nameLastYear(copy, lastYear); });
        replaceDatabase(database, books);
    } catch (const sqlserver::Error&) {
        QFile::remove(former);
        throw;
    }
}

enum class Into { Company, LostDatabase, ScratchDatabase };

BooksOwner ownerOfCopy(const QString& books) {
    BooksOwner owner;
    useBackupFile(books, [&](sqlserver::Connection& copy) { owner = ownerOf(copy); });
    return owner;
}

// Shop and year of the books that a restore replaces. For books that can't be opened, the list of companies tells both.
BooksOwner ownerOfTarget(Into target, const QString& database) {
    return target == Into::Company ? ownerOf(DmHesab().connection()) : listedOwner(database);
}

std::optional<QString> lastYearOfTarget(Into target) {
    return target == Into::Company ? std::optional(lastYearOf(DmHesab().connection())) : std::nullopt;
}

bool mayTakeAttachments(const BooksOwner& backup) {
    const BooksOwner open = ownerOf(DmHesab().connection());
    return backup.shop == open.shop ||
           confirm(foreignAttachments.text().arg(backup.text(), open.text()), {}, BoxIcon::Warning);
}

void showRestoredBooks(const QString& company) {
    const QString shop = optionText(u"CorporationName").trimmed();
    DmHesab().switchCatalog(company);  // forgets what was read of the old books
    DmLocal().RefreshOption();
    followShopName(shop);
    ++changedReminders;
    ++restoredCompanies;
}

bool restoreFromServerFile(Into target, const QString& database) {
    if (target == Into::ScratchDatabase) return ShowInfoBox(notWithServer), false;
    const QString file = askServerFile();
    if (file.isEmpty() || !mayReplaceBooks(u"\u2066"_qs + file + u'\u2069', ownerOfTarget(target, database), database))
        return false;
    if (target == Into::Company && !copyOfFormer(database)) return false;
    const std::optional<QString> lastYear = lastYearOfTarget(target);
    try {
        waitWithWindows([&] { restoreOnServer(database, file); });
    } catch (const sqlserver::Error& error) {
        return showFailure(messageText(messages::notValid), error), false;
    }
    takeRestoredBooks(database, lastYear);
    if (target == Into::Company) showRestoredBooks(database);
    ShowAlert(messageText(messages::done));
    return true;
}

// Unpacks the books of a backup, and returns their file. Empty: that failed, and the user was told, or he has given up.
QString unpackBooks(const QString& file, const QString& password, const QString& folder) {
    const WaitBoxGuard waiting(steps);
    try {
        ZipArchive backup(file, ZipArchive::Read);
        backup.setPassword(password);
        unlock(backup, file);
        return extractBooks(backup, folder);
    } catch (const sqlserver::Error& error) {
        CloseWaitBox();
        showFailure(messageText(messages::notValid), error);
        return {};
    }
}

// Offers to restore the users of the former computer, too. True: nothing is left to restore, or the user has given up.
bool endsWithInstallation(const QString& file, QString& password) {
    const QString former = catalogToOffer(file);
    try {
        return !former.isEmpty() && restoreInstallation(file, former, password);
    } catch (const PasswordGivenUp&) {
        return true;
    } catch (const sqlserver::Error& error) {  // the users can't be restored, but the books may be sound
        ShowInfoBox(withoutUsers.text() + u'\n' + reasonOf(error));
        return false;
    }
}

void putInPlace(Into target, const QString& database, const QString& books, const QString& former) {
    const WaitBoxGuard waiting(steps);
    StepWaitBox(2);
    if (target == Into::ScratchDatabase) {
        freeScratchDatabase();
        replaceDatabase(ScratchDatabase, books);
        backupState().NewDataBaseName = ScratchDatabase;
        return;
    }
    const std::optional<QString> lastYear = lastYearOfTarget(target);
    lastYear ? replaceOpenBooks(database, books, *lastYear, former) : replaceLostDatabase(database, books);
    StepWaitBox(3);
    takeRestoredBooks(database, lastYear);
    if (target == Into::Company) showRestoredBooks(database);
}

// Brings what the restored books name and this computer lacks from the folder beside the backup.
void completeAttachments(const QString& backup, const QString& database) {
    try {
        const WaitBoxGuard waiting(1);
        const QString beside = attachmentsBeside(ZipArchive(backup, ZipArchive::Read));
        if (!beside.isEmpty()) bringAbsentFiles(database, beside);
    } catch (const sqlserver::Error& error) {
        showFailure(attachmentsFailed, error);
    }
    tellOfAbsentFiles(database);
}

bool restore(Into target, const QString& database = {}) {
    if (booksAreOnServer()) return restoreFromServerFile(target, database);
    const QString file = chooseBackup(QStringLiteral("."));
    QString password;
    if (file.isEmpty() || (target == Into::Company && endsWithInstallation(file, password))) return false;
    const QTemporaryDir work(workFolder());
    const QString books = unpackBooks(file, password, work.path());
    if (books.isEmpty()) return false;
    const bool replaces = target != Into::ScratchDatabase;
    if (replaces) {
        const BooksOwner backup = ownerOfCopy(books), replaced = ownerOfTarget(target, database);
        if (backup.year != replaced.year && isYearOfOtherBooks(backup.year, database))
            return ShowInfoBox(ofOtherYear.text().arg(backup.year)), false;
        if (!mayReplaceBooks(backup.text(), replaced, database)) return false;
    }
    try {
        renewCode(books, replaces);
    } catch (const sqlserver::Error& error) {
        return showFailure(messageText(messages::notValid), error), false;
    }
    const std::optional<QString> former = target == Into::Company ? copyOfFormer(database, books) : QString();
    if (!former) return false;
    putInPlace(target, database, books, *former);
    if (replaces) completeAttachments(file, database);
    ShowAlert(messageText(messages::done));
    return true;
}

}  // namespace

QString fileOfDatabase(const QString& database) {
    const QString select = sql("Select filename From master.dbo.sysdatabases Where name=%s", database);
    const sqlserver::ResultSet row = DmLocal().server().connect()->select(select);
    return row.rowCount() == 0 ? QString() : row.text(0, 0);
}

std::optional<QString> copyOfFormer(const QString& database, const QString& next) {
    const QString file = fileOfDatabase(database), kept = placeForFormer(file);
    const QTemporaryDir work(workFolder());  // comparing leaves files beside a copy
    const QString copy = next.isEmpty() ? kept : work.filePath(QStringLiteral("former.bak"));
    bool isNeeded = true;
    try {
        waitWithWindows([&] {
            DmLocal().server().connect()->run(sql("BACKUP DATABASE %i TO DISK = %u", database, copy));
            if (next.isEmpty()) return;
            isNeeded = !holdsAllOf(copy, next);
            QFile::setPermissions(copy, QFile::permissions(file));
            if (QFile moved(copy); isNeeded && !moved.rename(kept))
                throw sqlserver::Error(sqlserver::ErrorKind::Storage, moved.errorString());
        });
    } catch (const sqlserver::Error& error) {
        if (!confirm(formerNotKept.text().arg(reasonOf(error)), {}, BoxIcon::Warning)) return {};
        return QString();
    }
    return isNeeded ? kept : QString();
}

// Keeps the old file under another name, since parts of it may still be readable and newer than the copy.
void replaceLostDatabase(const QString& database, const QString& copy) {
    const QString file = fileOfDatabase(database);
    if (file.isEmpty()) {  // the server doesn't list the database, but an old file of it may lie here
        const QString unknown = DmLocal().server().dataFolder() + u'/' + database + QStringLiteral("_data.mdf");
        if (QFile::exists(unknown)) moveDatabaseFile(unknown, placeForFormer(unknown));
        return replaceDatabase(database, copy);
    }
    const QString kept = placeForFormer(file);
    try {
        // The first try copies the old file to `kept` and then overwrites the old file itself, which works even while
        // another program has the database open.
        if (copyDatabaseFile(file, kept)) return replaceDatabase(database, copy);
    } catch (const sqlserver::Error& error) {
        if (error.kind() != sqlserver::ErrorKind::Storage) throw;
    }
    moveDatabaseFile(file, kept);
    try {
        replaceDatabase(database, copy);
    } catch (const sqlserver::Error&) {
        moveDatabaseFile(kept, file);
        throw;
    }
}

bool RestoreCompanyDatabase() {
    if (DmHesab().isOpen()) return restore(Into::Company, DmHesab().ServerDatabase);
    ShowInfoBox(noCompanyOpen);
    return false;
}

bool RestoreLostDatabase(const QString& database) {
    return restore(Into::LostDatabase, database);
}

bool RestoreIntoScratchDatabase() {
    return restore(Into::ScratchDatabase);
}

bool hasAttachments(const ZipArchive& backup) {
    return backup.entries().contains(AttachmentsEntry) || !attachmentsBeside(backup).isEmpty();
}

void unpackAttachments(const ZipArchive& backup, const QString& folder) {
    QStringList kept;
    std::optional<sqlserver::Error> failure;
    if (const QString beside = attachmentsBeside(backup); !beside.isEmpty()) {
        failure = copyAttachments(beside, folder, kept);
    } else {
        const QTemporaryDir work(workFolder());  // deleted at once, since the disk may have little room
        const QString packed = work.filePath(AttachmentsEntry);
        backup.extract(AttachmentsEntry, packed);
        kept = ZipArchive(packed, ZipArchive::Read).extractAll(folder);
    }
    if (!kept.isEmpty()) ShowInfoBox(othersKept.text().arg(kept.join(u'\n')));
    if (failure) throw sqlserver::Error(*failure);
}

bool RestoreAttachmentFiles() {
    const QString folder = attachmentFolder();
    if (optionText(u"FormVideo").isEmpty()) QDir().mkpath(folder);  // the program's own folder may not exist yet
    if (!QDir(folder).exists()) return ShowInfoBox(noAttachmentFolder), false;
    const QString file = chooseBackup(attachmentTitle);
    if (file.isEmpty()) return false;
    const WaitBoxGuard waiting(steps);
    try {
        const QTemporaryDir work(workFolder());
        ZipArchive backup(file, ZipArchive::Read);
        unlock(backup, file);
        if (!hasAttachments(backup)) return ShowInfoBox(withoutAttachments), false;
        if (!mayTakeAttachments(ownerOfCopy(extractBooks(backup, work.path())))) return false;
        StepWaitBox(2);
        unpackAttachments(backup, folder);
    } catch (const sqlserver::Error& error) {
        CloseWaitBox();
        return showFailure(attachmentsFailed, error), false;
    }
    StepWaitBox(steps);
    ShowAlert(messageText(messages::done));
    return true;
}

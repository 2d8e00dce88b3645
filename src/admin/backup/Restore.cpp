#include "admin/backup/Restore.h"

#include "admin/backup/Backup.h"
#include "admin/backup/ServerBackup.h"
#include "admin/update/BooksUpdate.h"
#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "dialogs/pictures/Attachments.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/UserPath.h"
#include "sheets/ZipArchive.h"
#include "toolkit/values/Texts.h"

#include <QDateTime>
#include <QDir>
#include <QRegularExpression>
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

constexpr Phrase replaceBooks{
    u"تمام اطلاعات شرکت با اطلاعات فایل «\u2066%1\u2069» جایگزین می شود. آیا ادامه می دهید؟",
    u"All data of the company will be replaced by those of the file \"%1\". Do you want to go on?",
    u"ستستبدل جميع بيانات الشركة ببيانات الملف «\u2066%1\u2069». هل تريد المتابعة؟"};

constexpr Phrase withoutAttachments{u"این پشتیبان فایل پیوست ندارد.", u"This backup holds no attachments.",
                                    u"هذه النسخة الاحتياطية لا تحتوي على مرفقات."};

constexpr Phrase noCompanyOpen{
    u"نخست شرکت را انتخاب کنید؛ اگر باز نشود، بازیابی پیشنهاد می‌شود.",
    u"Choose the company first. If it can't be opened, the restore is offered.",
    u"اختر الشركة أولا. إن تعذر فتحها تُعرض الاستعادة."};

constexpr Phrase notWithServer{
    u"با سرور شبکه، پشتیبان تنها به جای اطلاعات همان شرکت بازیابی می‌شود.",
    u"With a server in the network, a backup can only be restored in place of its company's books.",
    u"مع خادم الشبكة لا تُستعاد النسخة الاحتياطية إلا مكان بيانات شركتها."};

bool mayReplaceBooks(const QString& file) {
    constexpr int standingOnNo = 1;
    return ShowDialogBox({}, replaceBooks.text().arg(QFileInfo(file).fileName()), BoxIcon::Warning, BoxButtons::YesNo,
                         standingOnNo) == AnswerYes;
}

QString chooseBackup(const QString& title) {
    const QString last = markerLines(Marker::BackupFolder).value(0);
    const QString file =
        services().backupQuestions->chooseFile(title, userPath(last.isEmpty() ? QStringLiteral("C:\\") : last));
    return QFileInfo::exists(file) ? file : QString();
}

// "Acc1402-14021125-093015-Vire.Vok" belongs to Acc1402. Names of databases may hold a "-" themselves.
bool isOfCompany(const QString& file, const QString& company) {
    static const QRegularExpression stamped(QStringLiteral("^(.+?)-\\d{8}-\\d{6}-"));
    const QString name = QFileInfo(file).fileName();
    const QRegularExpressionMatch match = stamped.match(name);
    if (!match.hasMatch() && !name.contains(u'-')) return false;
    const QString database = match.hasMatch() ? match.captured(1) : name.section(u'-', 0, 0);
    return database.trimmed().compare(company.trimmed(), Qt::CaseInsensitive) == 0;
}

// The menus' options came with the books; they belong into the main catalog.
void takeMenuOptions(const QString& company) {
    const auto books = DmLocal().server().connect(company);
    TZyQuery query(books.get());
    if (query.ExecSQLScaler("SELECT OBJECT_ID('MenuDesign') as id", "id").isEmpty()) return;
    mainQuery().RunSQL(
        sql("Update m Set Opt=b.Opt From MenuDesign m Inner Join %i.dbo.MenuDesign b On b.MenuCode=m.MenuCode "
            "Where b.Opt<>''",
            company));
    query.RunSQL("Drop Table MenuDesign");
    forgetTable(QStringLiteral("MenuDesign"));
}

void replaceDatabase(const QString& database, const QString& books) {
    DmLocal().server().connect()->run(sql("RESTORE DATABASE %i FROM DISK = %s", database, books));
}

void moveDatabaseFile(const QString& from, const QString& to) {
    for (const char* part : {"", "-wal", "-shm"}) {
        QFile::remove(to + QLatin1String(part));
        QFile::rename(from + QLatin1String(part), to + QLatin1String(part));
    }
}

// False: a part of it can't be read, or the disk is full.
bool copyDatabaseFile(const QString& from, const QString& to) {
    const QString log = QStringLiteral("-wal");  // the last changes
    return QFile::copy(from, to) && (!QFile::exists(from + log) || QFile::copy(from + log, to + log));
}

enum class Into { Company, LostDatabase, ScratchDatabase };

void takeRestoredBooks(const QString& company) {
    updateBooks(company);
    takeMenuOptions(company);
    DmHesab().switchCatalog(company);  // what was read of the old books is forgotten
    DmLocal().RefreshOption();
}

void restoreFromServerFile(Into target, const QString& database) {
    if (target == Into::ScratchDatabase) return ShowInfoBox(notWithServer);
    const QString file = askServerFile();
    if (file.isEmpty()) return;
    if (!isOfCompany(QString(file).replace(u'\\', u'/'), database))
        return ShowAlertErr(messageText(messages::notValid));
    if (!mayReplaceBooks(file)) return;
    try {
        const WaitBoxGuard waiting(1);
        restoreOnServer(target == Into::Company ? DmHesab().ServerDatabase : database, file);
    } catch (const sqlserver::Error& error) {
        return showFailure(messageText(messages::notValid), error);
    }
    if (target == Into::Company) takeRestoredBooks(DmHesab().ServerDatabase);
    ShowAlert(messageText(messages::done));
    scriptState().ScriptContinue = true;
}

void restore(Into target, const QString& database = {}) {
    scriptState().ScriptContinue = false;
    if (booksAreOnServer()) return restoreFromServerFile(target, database);
    const QString file = chooseBackup(QStringLiteral("."));
    if (file.isEmpty()) return;
    if (target != Into::ScratchDatabase) {
        if (!isOfCompany(file, database)) return ShowAlertErr(messageText(messages::notValid));
        if (!mayReplaceBooks(file)) return;
    }

    const QTemporaryDir work(workFolder());
    QString books;
    const WaitBoxGuard waiting(steps);
    try {
        ZipArchive backup(file, ZipArchive::Read);
        unlock(backup, file);
        books = extractBooks(backup, work.path());
        StepWaitBox(1);
        restoreScratchDatabase(books);
        StepWaitBox(2);
    } catch (const sqlserver::Error& error) {
        CloseWaitBox();
        return showFailure(messageText(messages::notValid), error);
    }
    if (target == Into::ScratchDatabase) {
        backupState().NewDataBaseName = ScratchDatabase;
    } else if (target == Into::LostDatabase) {
        replaceLostDatabase(database, books);
        takeMenuOptions(database);
    } else {
        const QString company = DmHesab().ServerDatabase;
        replaceDatabase(company, books);
        StepWaitBox(3);
        takeRestoredBooks(company);
    }
    StepWaitBox(steps);
    ShowAlert(messageText(messages::done));
    scriptState().ScriptContinue = true;
}

}  // namespace

QString fileOfDatabase(const QString& database) {
    const QString row = sql("Select filename From master.dbo.sysdatabases Where name=%s", database);
    return DmLocal().server().connect()->select(row).text(0, 0);
}

// What can still be read of the old file may be newer than the copy, so it is kept in any case.
void replaceLostDatabase(const QString& database, const QString& copy) {
    const QString file = fileOfDatabase(database);
    const QString kept = file + QDateTime::currentDateTime().toString(QStringLiteral("'.damaged-'yyyyMMdd-HHmmsszzz"));
    try {
        if (copyDatabaseFile(file, kept)) return replaceDatabase(database, copy);  // others may have it open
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

void RestoreCompanyDatabase() {
    if (DmHesab().isOpen()) return restore(Into::Company, session().ActiveAppPath);
    scriptState().ScriptContinue = false;
    ShowInfoBox(noCompanyOpen);
}

bool RestoreLostDatabase(const QString& database) {
    restore(Into::LostDatabase, database);
    return std::exchange(scriptState().ScriptContinue, true);  // no script asked, so none is to stop
}

void RestoreIntoScratchDatabase() {
    restore(Into::ScratchDatabase);
}

void RestoreAttachmentFiles() {
    scriptState().ScriptContinue = false;
    const QString folder = attachmentFolder();
    if (optionText(u"FormVideo").isEmpty()) QDir().mkpath(folder);  // a new installation has none yet
    if (!QDir(folder).exists()) return ShowInfoBox(noAttachmentFolder);
    const QString file = chooseBackup(attachmentTitle);
    if (file.isEmpty()) return;
    if (!isOfCompany(file, session().ActiveAppPath)) return ShowAlertErr(attachmentsFailed);

    const WaitBoxGuard waiting(steps);
    try {
        const QTemporaryDir work(workFolder());
        const QString packed = work.filePath(AttachmentsEntry);
        ZipArchive backup(file, ZipArchive::Read);
        if (!backup.entries().contains(AttachmentsEntry)) return ShowInfoBox(withoutAttachments);
        unlock(backup, file);
        backup.extract(AttachmentsEntry, packed);
        StepWaitBox(2);
        ZipArchive(packed, ZipArchive::Read).extractAll(folder);
    } catch (const sqlserver::Error& error) {
        CloseWaitBox();
        return showFailure(attachmentsFailed, error);
    }
    StepWaitBox(steps);
    ShowAlert(messageText(messages::done));
    scriptState().ScriptContinue = true;
}

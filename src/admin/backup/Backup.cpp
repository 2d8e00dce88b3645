#include "admin/backup/Backup.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/Options.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/UserPath.h"
#include "sheets/ZipArchive.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QRegularExpression>
#include <QSaveFile>
#include <QTemporaryDir>

#include <utility>

namespace {

const QString noAttachments = QStringLiteral(
    "امکان تهیه نسخه پشتیبان از فایلهای پیوست وجود ندارد[مسیر فایلهای پیوست پیدا نشد] ، لطفاً به تنظیمات نرم افزار "
    "مراجعه نمائید.");
const QString noRoom = QStringLiteral("جهت انتقال فایل پشتیبان فضای کافی وجود ندارد");
const QString testFailed = QStringLiteral("خطا در تست فایل پشتیبان");
const QString testImpossible = QStringLiteral("امکان تست اطلاعات وجود ندارد");
constexpr Phrase keptElsewhere{u"انتقال فایل پشتیبان به مسیر انتخابی انجام نشد. فایل در این مسیر نگهداری گردید: %1",
                               u"The backup could not be written to the chosen folder. It was kept here: %1",
                               u"تعذر نقل النسخة الاحتياطية إلى المجلد المحدد. تم حفظها هنا: %1"};

QString passwordWarning() {
    if (session().BiDiModeText == u"LeftToRight") {
        return QStringLiteral("Dear User , Be CareFull About The Password You Will Choose !");
    }
    return QStringLiteral(
        "کاربر محترم: در انتخاب رمز عبور دقت نمائید، در صورتی که رمز عبور خود را فراموش نمائید، فایل پشتیبان شما به "
        "هیچ "
        "عنوان قابل بازیابی نمی باشد.");
}

// Users of the main catalog as a backup keeps them: without the columns that came later.
struct UserColumn {
    const char* name;
    const char* type;
};
constexpr UserColumn userColumns[] = {
    {"U11", "int IDENTITY (1, 1) NOT NULL"},
    {"U6", "bit NOT NULL"},
    {"U1", "nvarchar (256)"},
    {"ParentCode", "tinyint"},
    {"U9", "bit"},
    {"U5", "nvarchar (256)"},
    {"U7", "int"},
    {"U4", "tinyint"},
    {"U2", "nvarchar (256)"},
    {"U8", "int"},
    {"U10", "nvarchar (256)"},
    {"U12", "nvarchar (100)"},
    {"U13", "nvarchar (100)"},
    {"Sorting", "int"},
    {"U14", "ntext"},
    {"U15", "int"},
    {"S1", "bit"},
    {"S2", "bit"},
    {"S3", "bit"},
    {"PID", "int"},
    {"sandogh", "nvarchar (50)"},
    {"AsnadD", "nvarchar (50)"},
    {"AsnadDNS", "nvarchar (50)"},
    {"AsnadB", "nvarchar (50)"},
    {"KharidCode", "nvarchar (50)"},
    {"TKharidCode", "nvarchar (50)"},
    {"BKharidCode", "nvarchar (50)"},
    {"FroushCode", "nvarchar (50)"},
    {"TFroushCode", "nvarchar (50)"},
    {"BFroushCode", "nvarchar (50)"},
    {"CodePishA", "nvarchar (50)"},
};

// The options of the menus and the users live in the main catalog; copies travel with the company's books.
void copyMenusAndUsers() {
    QStringList columns, names;
    for (const UserColumn& column : userColumns) {
        names += QLatin1String(column.name);
        columns += names.last() + u' ' + QLatin1String(column.type);
    }
    const QString main = DmLocal().connection().catalog(), list = names.join(u',');
    sqlserver::Connection& company = DmHesab().connection();
    TZyQuery query(&company);
    sqlserver::Transaction transaction(company);
    for (const char* table : {"MenuDesign", "Users"}) {
        query.RunSQL(sql("IF OBJECT_ID(%s) IS NOT NULL DROP TABLE %i", table, table));
    }
    query.RunSQL("CREATE TABLE MenuDesign(MenuCode int, Opt nvarchar(200))");
    query.RunSQL(
        sql("Insert Into MenuDesign(MenuCode,Opt) Select MenuCode,Opt from %i.dbo.MenuDesignInfo where Opt<>''", main));
    query.RunSQL(sql("CREATE TABLE [dbo].[Users] (%c)", columns.join(u',')));
    query.RunSQL(
        sql("SET IDENTITY_INSERT Users ON; Insert Into Users(%c) Select %c from %i.dbo.Users; "
            "SET IDENTITY_INSERT Users OFF",
            list, list, main));
    transaction.commit();
}

QString backupName() {
    const QString day = StripChar(DateToCalendarText(QDate::currentDate()), u"/");
    QString name = session().CurrentDatabaseName + u'-' + day + u'-' +
                   QTime::currentTime().toString(QStringLiteral("HHmmss")) + u'-' + optionText(u"CorporationName");
    if (isSet(Marker::Sql2008)) name += QLatin1String("2008");
    static const QRegularExpression notInNames(QStringLiteral("[/\\\\:*?\"<>|\\x00-\\x1f]"));
    return name.replace(notInNames, QStringLiteral("_"));
}

QString attachmentFolder(const QString& wanted) {
    if (wanted.trimmed().isEmpty()) return {};
    const QString folder = userPath(wanted);
    if (QDir(folder).exists()) return folder;
    ShowInfoBox(noAttachments);
    return {};
}

QString newPassword() {
    if (backupState().BackupPasswordMode != u"password") return {};
    ShowInfoBox(passwordWarning());
    return services().backupQuestions->newPassword();
}

// The archive in the work folder.
QString pack(const QString& name, const QString& attachments, const QDir& work) {
    const WaitBoxGuard waiting(3);
    const QString books = work.filePath(name + QStringLiteral(".Tmp"));
    const QString packed = work.filePath(name + QStringLiteral(".Zip"));
    copyMenusAndUsers();
    DmLocal().QryMain.RunSQL(sql("BACKUP DATABASE %i TO DISK=%s", DmHesab().ServerDatabase, books));
    StepWaitBox(1);
    ZipArchive archive(packed, ZipArchive::Write);
    archive.setPassword(backupState().password);
    archive.add(books, name + QStringLiteral(".Tmp"));
    if (!attachments.isEmpty()) {
        const QString files = work.filePath(AttachmentsEntry);
        ZipArchive inner(files, ZipArchive::Write);
        inner.addFolder(attachments);
        inner.finish();
        archive.add(files, AttachmentsEntry);
    }
    StepWaitBox(2);
    archive.finish();
    return packed;
}

// On the disk for good before its name appears.
bool copyFile(const QString& from, const QString& to) {
    QFile source(from);
    QSaveFile target(to);
    if (!source.open(QIODevice::ReadOnly) || !target.open(QIODevice::WriteOnly)) return false;
    while (!source.atEnd()) {
        const QByteArray part = source.read(1 << 20);
        if (part.isEmpty() || target.write(part) != part.size()) return false;
    }
    return target.commit();
}

// Puts the archive into the folder, under a name that is free there.
bool deliver(const QString& archive, const QString& folder, const QString& name) {
    const QString target = freeFileName(folder, name, QStringLiteral(".Vok"));
    if (!copyFile(archive, target)) return false;
    backupState().backupDir = folder;
    backupState().backupFName = QFileInfo(target).completeBaseName();
    return true;
}

}  // namespace

BackupState& backupState() {
    static BackupState state;
    return state;
}

void BackupCompanyDatabase(const QString& folder, QString& result) {
    result = QStringLiteral("Err");
    BackupState& state = backupState();
    state.backupDir.clear();
    state.backupFName.clear();
    const QString attachments = attachmentFolder(std::exchange(state.BackupAttachmentFolder, {}));
    state.password = newPassword();

    const QString ownFolder = mappedPath(QStringLiteral("CashFiles"));
    QDir().mkpath(ownFolder);
    const QTemporaryDir work(ownFolder + QStringLiteral("/Backup-XXXXXX"));
    const QString name = backupName(), packed = pack(name, attachments, QDir(work.path()));

    const QString wanted = folder.trimmed().isEmpty() ? optionText(u"FormBackup") : folder;
    const QString target = wanted.isEmpty() ? ownFolder : userPath(wanted);
    QDir().mkpath(target);
    const bool fits = hasRoom(target, QFileInfo(packed).size());
    if (!fits) ShowInfoBox(noRoom);
    if (!fits || !deliver(packed, target, name)) {
        if (!deliver(packed, ownFolder, name)) return;
        ShowInfoBox(keptElsewhere.text().arg(ownFolder));
    }
    result.clear();
}

void unlock(ZipArchive& backup, const QString& file) {
    while (backup.isLocked()) {
        const QString password = services().backupQuestions->password(QFileInfo(file).fileName());
        if (password.isEmpty()) throw sqlserver::Error(sqlserver::ErrorKind::Storage, messageText(12));
        backup.setPassword(password);
    }
}

// The one file of the archive that is a database, wherever its name would lead; renaming a backup does no harm.
QString extractBooks(ZipArchive& backup, const QString& folder) {
    const QStringList entries =
        backup.entries().filter(QRegularExpression(QStringLiteral("^[^/\\\\]+\\.[Tt][Mm][Pp]$")));
    if (entries.size() != 1) throw sqlserver::Error(sqlserver::ErrorKind::Storage, messageText(12));
    const QString books = QDir(folder).filePath(QStringLiteral("books.tmp"));
    backup.extract(entries.first(), books);
    return books;
}

void restoreScratchDatabase(const QString& books) {
    TZyQuery query(&DmLocal().connection());
    query.RunSQL(sql("RESTORE DATABASE %i FROM DISK = %s", ScratchDatabase, books));
    for (const char* table : {"Dictionary", "Subject", "Sanads"}) {  // a database, but are these books?
        query.ExecSQL(sql("Select top 1 * from %i.dbo.%i", ScratchDatabase, table));
    }
}

bool TestBackupFile() {
    BackupState& state = backupState();
    const QString password = std::exchange(state.password, {});
    scriptState().ScriptContinue = false;
    const QString file = QDir(state.backupDir).filePath(state.backupFName + QStringLiteral(".Vok"));
    if (state.backupFName.isEmpty() || !QFileInfo::exists(file)) {
        ShowInfoBox(testImpossible);
        return false;
    }
    try {
        const QTemporaryDir work(mappedPath(QStringLiteral("CashFiles")) + QStringLiteral("/Test-XXXXXX"));
        ZipArchive backup(file, ZipArchive::Read);
        backup.setPassword(password);
        unlock(backup, file);
        restoreScratchDatabase(extractBooks(backup, work.path()));
    } catch (const sqlserver::Error&) {
        ShowAlertErr(testFailed);
        return false;
    }
    state.NewDataBaseName = ScratchDatabase;
    scriptState().ScriptContinue = true;
    return true;
}

#include "admin/backup/Restore.h"

#include "admin/backup/Backup.h"
#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/Options.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/UserPath.h"
#include "sheets/ZipArchive.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QRegularExpression>
#include <QTemporaryDir>

namespace {

constexpr int steps = 4;
const QString attachmentTitle = QStringLiteral("بازیابی اطلاعات");
const QString attachmentsFailed = QStringLiteral("خطا در بازیابی فایل پشتیبان");
const QString noAttachmentFolder = QStringLiteral(
    "امکان بازیابی نسخه پشتیبان وجود ندارد[مسیر فایلهای پیوست پیدا نشد] ، لطفاً به تنظیمات نرم افزار مراجعه نمائید.");

constexpr Phrase replaceBooks{
    u"تمام اطلاعات شرکت با اطلاعات فایل «%1» جایگزین می شود. آیا ادامه می دهید؟",
    u"All data of the company will be replaced by those of the file '%1'. Do you want to go on?",
    u"ستستبدل جميع بيانات الشركة ببيانات الملف «%1». هل تريد المتابعة؟"};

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
bool isOfThisCompany(const QString& file) {
    static const QRegularExpression stamped(QStringLiteral("^(.+?)-\\d{8}-\\d{6}-"));
    const QString name = QFileInfo(file).fileName();
    const QRegularExpressionMatch match = stamped.match(name);
    if (!match.hasMatch() && !name.contains(u'-')) return false;
    const QString database = match.hasMatch() ? match.captured(1) : name.section(u'-', 0, 0);
    return database.trimmed().compare(session().ActiveAppPath.trimmed(), Qt::CaseInsensitive) == 0;
}

QString workFolder() {
    const QString folder = mappedPath(QStringLiteral("CashFiles"));
    QDir().mkpath(folder);
    return folder + QStringLiteral("/Restore-XXXXXX");
}

// The menus' options came with the books; they belong into the main catalog.
void takeMenuOptions() {
    TZyQuery query(&DmHesab().connection());
    const QString company = DmHesab().ServerDatabase;
    if (query.ExecSQLScaler("SELECT OBJECT_ID('MenuDesign') as id", "id").isEmpty()) return;
    TZyQuery(&DmLocal().connection())
        .RunSQL(sql("Update m Set Opt=b.Opt From MenuDesign m Inner Join %i.dbo.MenuDesign b On b.MenuCode=m.MenuCode "
                    "Where b.Opt<>''",
                    company));
    query.RunSQL("Drop Table MenuDesign");
    forgetTable(QStringLiteral("MenuDesign"));
}

enum class Into { Company, ScratchDatabase };

void restore(Into target) {
    scriptState().ScriptContinue = false;
    const QString file = chooseBackup(QStringLiteral("."));
    if (file.isEmpty()) return;
    if (target == Into::Company) {
        if (!isOfThisCompany(file)) return ShowAlertErr(messageText(12));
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
    } catch (const sqlserver::Error&) {
        CloseWaitBox();
        return ShowAlertErr(messageText(12));
    }
    if (target == Into::ScratchDatabase) {
        backupState().NewDataBaseName = ScratchDatabase;
    } else {
        const QString company = DmHesab().ServerDatabase;
        DmLocal().QryMain.RunSQL(sql("RESTORE DATABASE %i FROM DISK = %s", company, books));
        StepWaitBox(3);
        takeMenuOptions();
        DmHesab().switchCatalog(company);  // what was read of the old books is forgotten
        DmLocal().RefreshOption();
    }
    StepWaitBox(steps);
    ShowAlert(messageText(18));
    scriptState().ScriptContinue = true;
}

}  // namespace

void RestoreCompanyDatabase() {
    restore(Into::Company);
}
void RestoreIntoScratchDatabase() {
    restore(Into::ScratchDatabase);
}

void RestoreAttachmentFiles() {
    scriptState().ScriptContinue = false;
    const QString stored = optionText(u"FormVideo"), folder = stored.isEmpty() ? QString() : userPath(stored);
    if (folder.isEmpty() || !QDir(folder).exists()) return ShowInfoBox(noAttachmentFolder);
    const QString file = chooseBackup(attachmentTitle);
    if (file.isEmpty()) return;
    if (!isOfThisCompany(file)) return ShowAlertErr(attachmentsFailed);

    const WaitBoxGuard waiting(steps);
    try {
        const QTemporaryDir work(workFolder());
        const QString packed = work.filePath(AttachmentsEntry);
        ZipArchive backup(file, ZipArchive::Read);
        unlock(backup, file);
        backup.extract(AttachmentsEntry, packed);
        StepWaitBox(2);
        ZipArchive(packed, ZipArchive::Read).extractAll(folder);
    } catch (const sqlserver::Error&) {
        CloseWaitBox();
        return ShowAlertErr(attachmentsFailed);
    }
    StepWaitBox(steps);
    ShowAlert(messageText(18));
    scriptState().ScriptContinue = true;
}

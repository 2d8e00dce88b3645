#include "admin/backup/CatalogBeside.h"

#include "admin/backup/Backup.h"
#include "admin/backup/ForeignCode.h"
#include "admin/backup/LeftOutFiles.h"
#include "admin/backup/MainCatalogCopy.h"
#include "admin/backup/Restore.h"
#include "admin/backup/RestoredBooks.h"
#include "admin/backup/TravellingTables.h"
#include "admin/update/Installing.h"
#include "admin/years/CompanyDatabases.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/ListedName.h"
#include "catalog/OwnQueries.h"
#include "catalog/users/PasswordHash.h"
#include "dialogs/BackgroundWait.h"
#include "dialogs/pictures/Attachments.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "session/UserPath.h"
#include "sheets/ZipArchive.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Scrambler.h"
#include "toolkit/values/Texts.h"

#include <QDateTime>
#include <QDir>
#include <QRegularExpression>
#include <QTemporaryDir>

namespace {

const QString ending = QStringLiteral(".users.zip"), entry = QStringLiteral("MainCatalog.bak");

constexpr Phrase notKept{
    u"پشتیبان حساب‌ها تهیه شد، اما نسخهٔ کاربران و فرم‌ها کنار آن ذخیره نشد: %1",
    u"The books are backed up, but the copy of users and forms could not be put beside them: %1",
    u"تم نسخ الحسابات، لكن تعذر حفظ نسخة المستخدمين والنماذج بجانبها: %1"};
constexpr Phrase offer{
    u"کنار این پشتیبان، کاربران، دسترسی‌ها، فرم‌ها و فهرست شرکت‌های رایانهٔ قبلی هم هست (%1). همه با هم برگردند؟ آنچه "
    u"در این رایانه وارد شده پاک می‌شود؛ رونوشتی از آن کنار دفاتر تازه می‌ماند. سپس با نام کاربر و رمز رایانهٔ قبلی وارد "
    u"می‌شوید. با «خیر» تنها حساب‌ها برمی‌گردند.",
    u"Beside this backup lie the users, rights, forms and the list of companies of the former computer (%1). Bring all "
    u"of it back? What was entered on this computer will be gone; a copy of it stays beside the new books. You then log "
    u"in with the user name and password of the former computer. With No, only the books come back.",
    u"بجانب هذه النسخة يوجد المستخدمون والصلاحيات والنماذج وقائمة الشركات من الحاسوب السابق (%1). هل تستعاد كلها؟ سيُحذف "
    u"ما أُدخل في هذا الحاسوب، وتبقى نسخة منه بجانب الدفاتر الجديدة. بعدها تدخل باسم المستخدم وكلمة المرور من الحاسوب "
    u"السابق. مع «لا» تستعاد الحسابات فقط."};
constexpr Phrase passwordTitle{u"رایانهٔ قبلی", u"The former computer", u"الحاسوب السابق"},
    passwordLabel{u"رمز عبور مسئول در رایانهٔ قبلی", u"A supervisor's password there", u"كلمة مرور المشرف هناك"},
    otherPassword{
        u"این رمز مسئول رایانهٔ قبلی نیست. دوباره بنویسید، یا با Esc تنها حساب‌ها را برگردانید.",
        u"No supervisor of the former computer has this password. Try again, or press Esc to restore only the "
        u"books.",
        u"ليست هذه كلمة مرور أي مشرف في الحاسوب السابق. أعد المحاولة، أو اضغط Esc لاستعادة الحسابات فقط."};
constexpr Phrase withoutPictures{
    u"همهٔ تصویرها و فایل‌های پیوست برنگشت. بعداً با «بازگرداندن پیوست‌ها» (تنظیمات، نگهداری) از همین پشتیبان برگردانید.",
    u"Not all pictures and other attached files came back. Bring them back from this backup later: Settings, "
    u"Maintenance, Restore attachments.",
    u"لم تعد كل الصور والملفات المرفقة. أعدها لاحقا من هذه النسخة: الإعدادات، الصيانة، استعادة المرفقات."};
constexpr Phrase areBack{
    u"دفاتر، کاربران، دسترسی‌ها و فرم‌ها برگشت: %1. برنامه دوباره باز می‌شود؛ با نام «%2» و رمز قبلی وارد شوید. برای شرکت‌ها و سال‌های دیگر، هنگام "
    u"باز کردن هر کدام پشتیبان آن خواسته می‌شود.",
    u"Books, users, rights and forms are back: %1. The program starts again; log in as %2 with the former password. Other companies and "
    u"years ask for their backup when you open them.",
    u"عادت الدفاتر والمستخدمون والصلاحيات والنماذج: %1. يبدأ البرنامج من جديد، فادخل باسم «%2» وكلمة المرور السابقة. تطلب الشركات والسنوات الأخرى نسختها "
    u"عند فتحها."};

// Keys of the newest vouchers and documents. New goods or accounts don't show here.
QString stateOfBooks(sqlserver::Connection& books) {
    QStringList newest;
    for (const char* select : {"Select Max(SanadId) From Sanads", "Select Max(FactorId) From Factor",
                               "Select Max(DocCode) From Documents"}) {
        const QString key = books.select(QString::fromLatin1(select)).text(0, 0);
        newest << (key.isEmpty() ? QStringLiteral("-") : key);
    }
    return newest.join(u' ');
}

const QString begunRestore = QStringLiteral("BegunRestore");  // Dictionary entry while a whole installation is restored

// Tells whether the installation counts as new: one user with a password, one company, no voucher and no document.
// Books that a cut-off restore has brought don't count, so that the restore can be repeated.
bool isUntouched() {
    if (!DmHesab().isOpen() || mainQuery().ExecSQL("Select U11 From Users Where IsNull(U2,'')<>''") != 1 ||
        mainQuery().ExecSQL("Select Distinct AppPath From MenuProgram Where AppPath<>''") != 1)
        return false;
    sqlserver::Connection& books = DmHesab().connection();
    return areEmpty(books) || mainQuery().ExecSQL(sql("Select DicName From Dictionary Where DicName=%s And DicValue=%s",
                                                      begunRestore, stateOfBooks(books))) > 0;
}

// Reads the shop's name out of a backup's file name, where it follows day and time.
QString shopInName(const QString& name) {
    static const QRegularExpression behindMoment(QStringLiteral("-\\d{8}-\\d{6}-(.*?)( \\(\\d+\\))?$"));
    return behindMoment.match(name).captured(1).trimmed();
}

QString shopOf(const QString& backup) {
    try {
        return shopInName(nameOfBooks(ZipArchive(backup, ZipArchive::Read)));
    } catch (const sqlserver::Error&) {  // the file is no backup, and the restore will tell the user
        return {};
    }
}

struct FormerInstallation {
    QString supervisor;  // supervisor who has given his password; "": none has
    QStringList databases;
};

// Asks for the password of a supervisor of the former installation: after the restore, only its users can log in.
// Returns the supervisor's name; empty: the user gave up, so only the books are restored.
QString askSupervisor(sqlserver::Connection& catalog) {
    const sqlserver::ResultSet users = catalog.select("Select U1,U2 From Users Where U15=1");
    for (;;) {
        const QString typed = askValue({.title = passwordTitle, .label = passwordLabel, .secret = true});
        if (typed.isEmpty()) return {};
        for (int row = 0; row < users.rowCount(); ++row)
            if (QString stored = users.text(row, 1); acceptPassword(typed, stored))
                return UnscrambleText(users.text(row, 0), setting(Setting::CipherKey));
        ShowInfoBox(otherPassword);
    }
}

FormerInstallation readInstallation(const QString& copy) {
    FormerInstallation former;
    useBackupFile(copy, [&](sqlserver::Connection& catalog) {
        for (const char* table : {"Users", "Objects", "ObjectRows", "MenuDesign", "Language"})
            catalog.run(sql("Select Top 1 * From %i", table));
        const sqlserver::ResultSet list =
            catalog.select("Select AppPath From MenuProgram Where AppPath<>'' Order By YearName Desc");
        for (int row = 0; row < list.rowCount(); ++row) former.databases += list.text(row, 0).trimmed();
        if (!former.databases.isEmpty()) former.supervisor = askSupervisor(catalog);
    });
    return former;
}

// Restores attached files into the folder that the books name. If this computer can't have that folder, the files go
// into the program's own. The user is told of those that the backup's disk didn't take.
void bringAttachments(const ZipArchive& backup, const QString& database) {
    if (!hasAttachments(backup)) return tellOfAbsentFiles(database);
    const auto books = DmLocal().server().connect(database);
    if (!QDir().mkpath(attachmentFolderOf(*books)))
        books->run("Update Dictionary Set DicValue='' Where DicName='FormVideo'");
    try {
        unpackAttachments(backup, attachmentFolderOf(*books));
        tellOfAbsentFiles(database);
    } catch (const sqlserver::Error& error) {
        ShowInfoBox(withoutPictures.text() + u'\n' + reasonOf(error));
    }
}

// Copies the open books and the main catalog: customers, goods and changed forms may be in them, though the
// installation counts as new. `books` and `catalog` are the files that replace them. Returns the copies' file names;
// std::nullopt: the user gave up.
std::optional<QStringList> copiesOfPresent(const QString& books, const QString& catalog) {
    QStringList kept;
    for (const auto& [database, next] : {std::pair(DmHesab().ServerDatabase, books), {mainCatalog, catalog}}) {
        const std::optional<QString> copy = copyOfFormer(database, next);
        if (!copy) {
            for (const QString& file : kept) QFile::remove(file);
            return {};
        }
        if (!copy->isEmpty()) kept += *copy;
    }
    return kept;
}

// Restores books, attachments and main catalog. The main catalog comes last: until then the installation counts as new,
// so a restore that was cut off can be repeated. If the books can't be restored, `kept`, the copies of what is here,
// are deleted: each try would leave some.
void replaceEverything(const ZipArchive& backup, const QString& database, const QString& books, const QString& catalog,
                       const QStringList& kept) {
    const QString open = DmHesab().ServerDatabase;
    const auto server = DmLocal().server().connect();
    QString state;
    useBackupFile(books, [&](sqlserver::Connection& copy) { state = stateOfBooks(copy); });
    mainQuery().RunSQL(
        sql("Delete From Dictionary Where DicName=%s Insert Into Dictionary(DicName,DicValue) Values(%s,%s)",
            begunRestore, begunRestore, state));
    try {
        if (sameName(database, open))
            server->run(sql("RESTORE DATABASE %i FROM DISK = %u", database, books));
        else
            replaceLostDatabase(database, books);  // a file of that name may hold newer books, and is kept
    } catch (const sqlserver::Error&) {
        for (const QString& file : kept) QFile::remove(file);
        throw;
    }
    bringAttachments(backup, database);

    // The new installation's empty books are deleted, since their name would pass them off as another year of the
    // restored company.
    const bool areStarters = !sameName(database, open) && areEmpty(DmHesab().connection());
    const auto replaceCatalog = [&] {
        server->run(sql("RESTORE DATABASE %i FROM DISK = %u", mainCatalog, catalog));
        forgetMainCatalogCopy();
        DmHesab().CloseDataBase();
    };
    areStarters ? dropWithCatalog(open, catalog, replaceCatalog) : replaceCatalog();
    takeRestoredBooks(database);
}

}  // namespace

QString catalogBeside(const QString& backup) {
    static const QRegularExpression itsEnding(QStringLiteral(R"(\.[^./\\]*$)"));
    const bool isServers = backup.endsWith(QLatin1String(".bak"));
    return QString(backup).remove(itsEnding) + (isServers ? QStringLiteral(".users.bak") : ending);
}

void keepCatalogBeside(const QString& backup, const QString& password) {
    if (session().CurrentUserSupervisor != 1) return;
    try {
        const QTemporaryDir work(workFolder());
        const QString copy = work.filePath(entry), packed = work.filePath("packed");
        DmLocal().server().connect()->run(sql("BACKUP DATABASE %i TO DISK = %u", mainCatalog, copy));
        ZipArchive archive(packed, ZipArchive::Write);
        archive.setPassword(password);
        archive.add(copy, entry);
        archive.finish();
        const QString kept = catalogBeside(backup);
        copyToDisk(packed, kept);
        QFile::setPermissions(kept, QFile::ReadOwner | QFile::WriteOwner);  // the copy holds the users' passwords
    } catch (const sqlserver::Error& error) {
        ShowInfoBox(notKept.text().arg(reasonOf(error)));
    }
}

void keepCatalogOnServer(const QString& backup) {
    if (session().CurrentUserSupervisor != 1) return;
    const QString kept = catalogBeside(backup);
    try {
        waitWithWindows([&] {
            DmLocal().server().connect()->run(sql("BACKUP DATABASE %i TO DISK = %u WITH INIT", mainCatalog, kept));
        });
    } catch (const sqlserver::Error& error) {
        ShowInfoBox(notKept.text().arg(reasonOf(error)));
    }
}

QString catalogToOffer(const QString& backup) {
    const QString own = catalogBeside(backup);
    const QFileInfoList all = QFileInfo(backup).dir().entryInfoList({u'*' + ending}, QDir::Files, QDir::Time);
    if (all.isEmpty() || !isUntouched()) return {};
    if (QFileInfo::exists(own)) return own;
    // A backup without a copy of its own takes the shop's latest. Copies of other shops in the folder have other users
    // and companies.
    const QString shop = shopOf(backup);
    const auto ofShop = std::ranges::find_if(all, [&](const QFileInfo& users) {
        return !shop.isEmpty() && shopInName(users.fileName().chopped(ending.size())) == shop;
    });
    return ofShop == all.end() ? QString() : ofShop->filePath();
}

bool restoreInstallation(const QString& backup, const QString& catalog, QString& password) {
    const QString day = DateToCalendarText(QFileInfo(catalog).lastModified().date());
    if (!confirmUsual(offer.text().arg(day))) return false;
    const QTemporaryDir work(workFolder());
    ZipArchive users(catalog, ZipArchive::Read), archive(backup, ZipArchive::Read);
    password = unlock(archive, backup);
    users.setPassword(password);
    try {
        unlock(users, catalog);
    } catch (const PasswordGivenUp&) {  // a copy from another day may have a password that he doesn't know
        return false;
    }
    const QString copy = work.filePath(entry);
    users.extract(entry, copy);
    const FormerInstallation former = readInstallation(copy);
    if (former.supervisor.isEmpty()) return false;

    const QString books = extractBooks(archive, work.path());
    renewCode(books, true);
    BooksOwner owner;
    useBackupFile(books, [&](sqlserver::Connection& opened) { owner = ownerOf(opened); });
    const QString origin = originOf(archive);
    const std::optional<QStringList> kept = copiesOfPresent(books, copy);
    if (!kept) return true;
    {
        const WaitBoxGuard waiting(1);
        const bool isListed = former.databases.contains(origin, Qt::CaseInsensitive);
        replaceEverything(archive, booksOf(isListed ? origin : former.databases.first()), books, copy, *kept);
    }
    ShowInfoBox(areBack.text().arg(owner.text(), former.supervisor));
    closeAndStartAgain();
    return true;
}

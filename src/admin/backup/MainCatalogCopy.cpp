#include "admin/backup/MainCatalogCopy.h"

#include "admin/backup/Backup.h"
#include "admin/backup/Restore.h"
#include "admin/backup/ServerBackup.h"
#include "catalog/DmLocal.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QDateTime>
#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>

#include <cstdio>

namespace {

constexpr Phrase putBack{
    u"فایل کاربران، فرم‌ها و فهرست شرکت‌ها آسیب دیده است. نسخهٔ %1 به جای آن بیاید؟ به دفاتر شرکت‌ها دست نمی‌خورد.",
    u"The file of users, forms and companies is damaged. Put the copy of %1 in its place? The books stay as they are.",
    u"ملف المستخدمين والنماذج والشركات تالف. هل توضع نسخة %1 مكانه؟ تبقى دفاتر الشركات كما هي."};

// Tells whether an error means a damaged catalog. A missing table does, since an emptied file has none. A file that
// can't be opened, since another program or account holds it, may be sound.
bool tellsOfDamage(const sqlserver::Error& error) {
    const auto says = [&](const char* words) { return error.message().contains(QLatin1String(words)); };
    return error.kind() == sqlserver::ErrorKind::Name || says("is damaged") || says("is no database") ||
           says("is missing");
}

void readTables() {
    for (const char* table : {"Users", "Objects", "ObjectRows", "MenuProgram", "Language"})
        DmLocal().server().connect(mainCatalog)->run(sql("Select Count(*) From %i", table));
}

// Copies the main catalog and verifies the copy, since a damaged copy means a damaged catalog.
void keepCopy(const QString& file) {
    const QTemporaryDir work(workFolder());  // a folder of its own, since another program may be making the copy, too
    const QString fresh = work.filePath(QFileInfo(file).fileName());
    const auto server = DmLocal().server().connect();
    server->run(sql("BACKUP DATABASE %i TO DISK = %u", mainCatalog, fresh));
    server->run(sql("RESTORE VERIFYONLY FROM DISK = %u", fresh));
    QFile::setPermissions(fresh, QFile::permissions(fileOfDatabase(mainCatalog)));  // the copy holds the passwords
    std::rename(QFile::encodeName(fresh), QFile::encodeName(file));
}

QString placeOfCopy() {
    return mappedPath(QStringLiteral("CashFiles\\MainCatalog.bak"));
}

QDate dayOf(const QString& copy) {
    return QFileInfo(copy).lastModified().date();
}

// Tells whether the main catalog is damaged, and makes the day's copy. If only the copy fails, as with a full disk, a
// later call makes it.
bool isDamaged(const QString& copy) {
    try {
        readTables();
        if (dayOf(copy) != QDate::currentDate()) keepCopy(copy);
    } catch (const sqlserver::Error& error) {
        return tellsOfDamage(error);
    }
    return false;
}

}  // namespace

void renewMainCatalogCopy() {
    if (booksAreOnServer()) return;
    const QString copy = mappedPath(QStringLiteral("CashFiles\\MainCatalog.bak"));
    QFile::remove(copy);
    try {
        keepCopy(copy);
    } catch (const sqlserver::Error&) {  // a later check makes the copy
    }
}

void secureMainCatalog() {
    const QString copy = placeOfCopy();
    if (!isDamaged(copy)) return;
    const QDate kept = dayOf(copy);
    if (!kept.isValid()) return;  // there is no copy to offer
    const QString question = putBack.text().arg(DateToCalendarText(kept));
    // The damaged file stays beside the copy, so Yes loses nothing; without users nobody can log in.
    if (!confirmUsual(question, {}, BoxIcon::Error)) return;
    if (isDamaged(copy)) replaceLostDatabase(mainCatalog, copy);  // another program may have put the catalog back
}

void keepMainCatalogOfToday() {
    if (!booksAreOnServer()) isDamaged(placeOfCopy());  // only makes the copy: the next start tells of damage
}

void forgetMainCatalogCopy() {
    QFile::remove(placeOfCopy());
}

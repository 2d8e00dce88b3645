/*
 * Backs up, checks and restores books by SQL statements alone, so the backup's bytes never pass
 * through this program.
 */
#include "admin/backup/ServerBackup.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "session/Prompts.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase restoreTitle{u"بازیابی اطلاعات", u"Restore", u"استعادة البيانات"},
    fileOnServer{u"مسیر فایل پشتیبان روی سرور", u"The backup's path on the server",
                 u"مسار النسخة الاحتياطية على الخادم"};

}  // namespace

bool booksAreOnServer() {
    return DmLocal().server().dataFolder().isEmpty();
}

QString backUpOnServer(const QString& folder, const QString& name) {
    QString file = folder.trimmed();
    // One slash anywhere makes it a Unix path: "/var/backups" gives "/var/backups/name.bak", while
    // "D:\Books" gets a backslash.
    const QChar separator = file.contains(u'/') ? u'/' : u'\\';
    if (!file.isEmpty() && !file.endsWith(separator)) file += separator;
    file += name + QStringLiteral(".bak");
    // INIT overwrites backups already in the file, so a second backup under the same name replaces
    // the first.
    mainQuery().RunSQL(sql("BACKUP DATABASE %i TO DISK = %u WITH INIT", DmHesab().ServerDatabase, file));
    return file;
}

void verifyOnServer(const QString& file) {
    mainQuery().RunSQL(sql("RESTORE VERIFYONLY FROM DISK = %u", file));
}

QString askServerFile() {
    return askValue(restoreTitle, fileOnServer).trimmed();
}

void restoreOnServer(const QString& database, const QString& file) {
    // The check comes first, because WITH REPLACE overwrites an existing database of that name.
    verifyOnServer(file);
    DmLocal().server().connect()->run(sql("RESTORE DATABASE %i FROM DISK = %u WITH REPLACE", database, file));
}

#include "admin/backup/MainCatalogCopy.h"

#include "admin/backup/Restore.h"
#include "catalog/DmLocal.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QDateTime>
#include <QFile>
#include <QFileInfo>

#include <cstdio>

namespace {

constexpr Phrase isDamaged{
    u"فایل کاربران، فرم‌ها و فهرست شرکت‌ها آسیب دیده است. نسخهٔ %1 به جای آن بیاید؟ به دفاتر شرکت‌ها دست نمی‌خورد.",
    u"The file of users, forms and companies is damaged. Put the copy of %1 in its place? The books stay as they are.",
    u"ملف المستخدمين والنماذج والشركات تالف. هل توضع نسخة %1 مكانه؟ تبقى دفاتر الشركات كما هي."};
constexpr int standingOnNo = 1;
const QString mainCatalog = QStringLiteral("VOK");

bool isReadable() {
    try {
        for (const char* table : {"Users", "Objects", "ObjectRows", "MenuProgram", "Language"})
            DmLocal().server().connect(mainCatalog)->run(sql("Select Count(*) From %i", table));
    } catch (const sqlserver::Error& error) {
        return error.kind() == sqlserver::ErrorKind::Busy;
    }
    return true;
}

// False: the copy is damaged, so the catalog is too. A full disk or a busy catalog leaves the copy to the next start.
bool keepCopy(const QString& file) {
    const QString fresh = file + QStringLiteral(".new");
    const auto server = DmLocal().server().connect();
    try {
        server->run(sql("BACKUP DATABASE %i TO DISK = %u", mainCatalog, fresh));
    } catch (const sqlserver::Error&) {
        return true;
    }
    try {
        server->run(sql("RESTORE VERIFYONLY FROM DISK = %u", fresh));
    } catch (const sqlserver::Error&) {
        QFile::remove(fresh);
        return false;
    }
    std::rename(QFile::encodeName(fresh), QFile::encodeName(file));
    return true;
}

}  // namespace

void secureMainCatalog() {
    const QString copy = mappedPath(QStringLiteral("CashFiles\\MainCatalog.bak"));
    const QDate kept = QFileInfo(copy).lastModified().date();
    if (isReadable() && (kept == QDate::currentDate() || keepCopy(copy))) return;
    if (!kept.isValid()) return;  // whoever reads the catalog next tells what is wrong
    const QString question = isDamaged.text().arg(DateToCalendarText(kept));
    if (ShowDialogBox({}, question, BoxIcon::Error, BoxButtons::YesNo, standingOnNo) == AnswerYes)
        replaceLostDatabase(mainCatalog, copy);
}

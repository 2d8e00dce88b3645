#include "admin/update/BooksUpdate.h"

#include "catalog/DmLocal.h"
#include "dialogs/BackgroundWait.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"

#include <QCoreApplication>
#include <QDir>

namespace {

constexpr Phrase notUpdated{
    u"اطلاعات شرکت با این نگارش برنامه هماهنگ نشد و همان‌گونه که بود ماند. باز کردن بعدی دوباره آن را انجام می‌دهد؛ "
    u"تا آن زمان شاید بعضی فرم‌ها کار نکنند.",
    u"The books could not be adapted to this version of the program and stay as they were. The next opening tries "
    u"again; until then some windows may not work.",
    u"تعذرت ملاءمة بيانات الشركة مع هذا الإصدار وبقيت كما كانت. تعاد المحاولة عند الفتح التالي، وقد لا تعمل بعض "
    u"النوافذ حتى ذلك الحين."};

// The forms may have been changed here, so nothing replaces them unasked.
constexpr Phrase newerForms{
    u"فرم‌های تازهٔ این نگارش را با «به‌روزرسانی دستی» در تنظیمات بگیرید.",
    u"This version brings newer forms: Settings, Updates, Update from files.",
    u"يجلب هذا الإصدار نماذج أحدث: الإعدادات، التحديثات، تحديث يدوي."};

QString editionOf(sqlserver::Connection& books) {
    const auto row = books.select("Select DicValue From Dictionary Where DicName='BooksEdition'");
    return row.rowCount() > 0 ? row.text(0, 0) : QString();
}

// An index that can't be made fails by itself, which would end the transaction of a server in the network.
void run(const QString& script, sqlserver::Connection& books) {
    const qsizetype indexes = script.indexOf(u"-- Indexes\n");
    sqlserver::Transaction whole(books);
    books.run(script.left(indexes));
    whole.commit();
    books.run(script.mid(indexes));
}

}  // namespace

QString starterFolder() {
    const QDir program(QCoreApplication::applicationDirPath());
    for (const char* place : {"../data", "../share/business-suite/data"}) {
        if (program.exists(QLatin1String(place))) return QDir::cleanPath(program.filePath(QLatin1String(place)));
    }
    return {};
}

void updateBooks(const QString& catalog) {
    QFile script(starterFolder() + "/Update DB.sql");
    if (!script.open(QFile::ReadOnly)) return;
    const QString edition = QString::fromUtf8(script.readLine()).section(u' ', 2, 2).chopped(1);  // "-- Edition X. …"
    const auto books = DmLocal().server().connect(catalog);
    if (editionOf(*books) >= edition) return;
    try {
        waitForWork([&] { run(QString::fromUtf8(script.readAll()), *books); });
        if (session().CurrentUserSupervisor == 1 && QFile::exists(starterFolder() + "/forms.dll"))
            ShowAlert(newerForms);
    } catch (const sqlserver::Error& error) {
        ShowInfoBox(notUpdated.text() + u"\n\n"_qs + reasonOf(error));
    }
}

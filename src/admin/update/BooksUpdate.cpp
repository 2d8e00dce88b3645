#include "admin/update/BooksUpdate.h"

#include "admin/definitions/Package.h"
#include "admin/tables/TableCopy.h"
#include "admin/update/Editions.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "dialogs/BackgroundWait.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QCoreApplication>
#include <QDir>
#include <QRegularExpression>

namespace {

constexpr Phrase notUpdated{
    u"اطلاعات شرکت با این نگارش برنامه هماهنگ نشد و همان‌گونه که بود ماند. باز کردن بعدی دوباره آن را انجام می‌دهد؛ "
    u"تا آن زمان شاید بعضی فرم‌ها کار نکنند.",
    u"The books could not be adapted to this version of the program and stay as they were. The next opening tries "
    u"again; until then some windows may not work.",
    u"تعذرت ملاءمة بيانات الشركة مع هذا الإصدار وبقيت كما كانت. تعاد المحاولة عند الفتح التالي، وقد لا تعمل بعض "
    u"النوافذ حتى ذلك الحين."};

constexpr Phrase newerForms{
    u"این نگارش فرم‌ها، منوها و گزارش‌های تازه دارد که خطاهای قبلی را هم برطرف می‌کنند: تا آن‌ها را نگیرید، شاید بعضی رقم‌ها "
    u"نادرست بمانند (F1 در پنجره اصلی، «تازه‌ها»، می‌گوید کدام‌ها).",
    u"This version brings newer forms, menus and reports. They also mend faults: until you take them, some figures may "
    u"stay wrong (F1 in the main window, \"What is new\", tells which).",
    u"يجلب هذا الإصدار نماذج وقوائم وتقارير أحدث تصلح أخطاء سابقة أيضا: ما لم تأخذها قد تبقى بعض الأرقام خاطئة (F1 في "
    u"النافذة الرئيسية، «الجديد»، يبينها)."},
    // Added to the message about newer forms if the stored forms are so old that they let only supervisors correct
    // stored documents.
    whoCorrects{
        u"در فرم‌های تازه هر کس برای پنجره‌ای تیک «اصلاح» دارد، برگه‌های ثبت‌شده آن را اصلاح می‌کند، نه فقط مسئول سیستم. "
        u"پیش از گرفتن آن‌ها تیک‌ها را در تنظیمات، کاربران ببینید.",
        u"In the newer forms whoever has the tick \"Edit\" for a window corrects its stored documents, no longer "
        u"supervisors alone. Look at the ticks in Settings, Users before you take them.",
        u"في النماذج الجديدة يصحح المستندات المحفوظة كل من له علامة «تعديل» لنافذتها، لا المشرف وحده. راجع العلامات "
        u"في الإعدادات، المستخدمون قبل أخذها."},
    howToTakeThem{
        u"برای گرفتن آن‌ها: تنظیمات، به‌روزرسانی، به‌روزرسانی دستی.",
        u"To get them: Settings, Updates, Update from files.", u"للحصول عليها: الإعدادات، التحديثات، تحديث يدوي."};

// The SQL script that updates books; empty if there is none. The build writes the editions that this program brings
// into its first line: "-- Editions of books, forms: 4 6".
QString updateScript() {
    QFile file(starterFolder() + "/Update DB.sql");
    return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

int broughtEdition(const QString& script, Edition edition) {
    const int word = edition == Edition::Books ? 5 : 6;
    return script.left(script.indexOf(u'\n')).section(u' ', word, word).toInt();
}

enum class When { IfNeeded, Always };

// Runs the update script. Indexes are created after the transaction, since an index that can't be created would end the
// transaction on a server in the network. Until they are there, the books hold minus the edition: whoever finds that
// only has the indexes left, be it a program that has waited for its turn or the next opening after an error.
void bringUpToDate(sqlserver::Connection& books, const QString& script, When when) {
    const int number = broughtEdition(script, Edition::Books);
    const qsizetype indexes = script.indexOf(u"-- Indexes\n");
    {
        sqlserver::Transaction whole(books);
        const int noted = when == When::IfNeeded ? notedEdition(books, Edition::Books) : 0;
        if (noted >= number || noted < -number) return;  // another program, or a newer one, has updated the books
        if (noted != -number) {
            books.run(script.left(indexes));
            noteEdition(books, Edition::Books, -number);
        }
        whole.commit();
    }
    books.run(script.mid(indexes));
    noteEdition(books, Edition::Books, number);
}

// Lets users read a database on a server in the network while others write to it. The server only allows this change
// while nobody else has the database open, so each opening tries it until one succeeds.
void letReadersPass(sqlserver::Connection& books, const QString& catalog) {
    try {
        books.run(
            sql("If Exists (Select name From sys.databases Where name=%u And is_read_committed_snapshot_on=0) "
                "Alter Database %i Set Read_Committed_Snapshot On With No_Wait",
                catalog, catalog));
    } catch (const sqlserver::Error&) {
    }
}

// Tries an update up to ten times, since another program may be updating the same books for minutes.
void waitForTurn(const std::function<void()>& work) {
    constexpr int mostTries = 10;
    for (int tries = 1;; ++tries) {
        try {
            return work();
        } catch (const sqlserver::Error& error) {
            const bool mayPass =
                error.kind() == sqlserver::ErrorKind::Busy || error.kind() == sqlserver::ErrorKind::Raised;
            if (!mayPass || tries == mostTries) throw;
        }
    }
}

// Only fields without a stored limit, which take 100 letters, get the newer forms' limit if that is higher. They get it
// at once, since a shop may never take the newer forms.
void takeLengths(sqlserver::Connection& main) {
    const Package newer = readPackage(starterFolder() + "/forms.dll");
    sqlserver::Transaction whole(main);
    for (const Design& form : newer.designs)
        for (const TDualList& field : form.rows)
            if (const int length = field.ByName(u"MaxLength").toInt(); length > 100)
                main.run(sql(
                    "Update ObjectRows Set MaxLength=%n Where IsNull(MaxLength,0)=0 And FieldName=%s And ObjectID In "
                    "(Select ObjectID From Objects Where Name=%s)",
                    length, field.ByName(u"FieldName"), form.name()));
    whole.commit();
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
    const auto books = DmLocal().server().connect(catalog);
    if (DmLocal().server().dataFolder().isEmpty())
        for (const QString& shared : {QStringLiteral("VOK"), catalog}) letReadersPass(*books, shared);
    if (!hasTable(*books, QStringLiteral("Dictionary"))) return;
    const QString script = updateScript();
    if (notedEdition(*books, Edition::Books) >= broughtEdition(script, Edition::Books)) return;
    try {
        waitForWork([&] { waitForTurn([&] { bringUpToDate(*books, script, When::IfNeeded); }); });
    } catch (const sqlserver::Error& error) {
        ShowInfoBox(notUpdated.text() + u"\n\n"_qs + reasonOf(error));
    }
}

QString howToTakeNewerForms() {
    return howToTakeThem;
}

std::unique_ptr<sqlserver::Connection> lastYearsUpdatedBooks() {
    auto books = lastYearsBooks();
    if (books) updateBooks(books->catalog());
    return books;
}

QStringList renewBooks(sqlserver::Connection& books) {
    const QString script = updateScript();
    if (script.isEmpty()) return {};
    waitForWork([&] { bringUpToDate(books, script, When::Always); });
    QStringList names;  // of tables, views, triggers and procedures, as the script lists them
    static const QRegularExpression name(QStringLiteral("\\(N'(\\w+)'\\)"));
    const qsizetype start = script.indexOf(u"insert into #Own");
    const QString list = script.mid(start, script.indexOf(u'\n', start) - start);
    for (const QRegularExpressionMatch& match : name.globalMatch(list)) names += match.captured(1);
    return names;
}

void tellOfNewerForms() {
    if (session().CurrentUserSupervisor != 1 || !QFile::exists(starterFolder() + "/forms.dll")) return;
    sqlserver::Connection& main = DmLocal().connection();
    const int number = broughtEdition(updateScript(), Edition::Forms);
    if (notedEdition(main, Edition::Forms) >= number) return;
    noteEdition(main, Edition::Forms, number);
    try {
        takeLengths(main);
    } catch (const std::exception&) {  // a damaged file of forms keeps nobody out; the update window reports it
    }
    const bool rightsDecide =
        TZyQuery(&main).ExecSQL("Select Top 1 MenuCode From MenuDesign Where MenuEventP1 Like '%SaveDocument#%'") > 0;
    ShowInfoBox(newerForms.text() + u' ' + howToTakeNewerForms() +
                (rightsDecide ? QString() : u"\n\n"_qs + whoCorrects.text()));
}

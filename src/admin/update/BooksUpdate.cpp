#include "admin/update/BooksUpdate.h"

#include "admin/definitions/Package.h"
#include "admin/tables/TableCopy.h"
#include "catalog/DmLocal.h"
#include "dialogs/BackgroundWait.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QRegularExpression>

namespace {

constexpr char booksEdition[] = "BooksEdition", formsEdition[] = "FormsEdition";  // rows of Dictionary
// Contents: of forms that may be older than their moment says, of books that still want their indexes.
constexpr QLatin1String doubtful("?"), unfinished("");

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
    // With older forms only supervisors correct, whatever the ticks say.
    whoCorrects{
        u"در فرم‌های تازه هر کس برای پنجره‌ای تیک «اصلاح» دارد، برگه‌های ثبت‌شده آن را اصلاح می‌کند، نه فقط مسئول سیستم. "
        u"پیش از گرفتن آن‌ها تیک‌ها را در تنظیمات، کاربران ببینید.",
        u"In the newer forms whoever has the tick \"Edit\" for a window corrects its stored documents, no longer "
        u"supervisors alone. Look at the ticks in Settings, Users before you take them.",
        u"في النماذج الجديدة يصحح المستندات المحفوظة كل من له علامة «تعديل» لنافذتها، لا المشرف وحده. راجع العلامات "
        u"في الإعدادات، المستخدمون قبل أخذها."},
    howToTakeThem{
        u"برای گرفتن آن‌ها: تنظیمات، به‌روزرسانی، به‌روزرسانی دستی. فرم‌هایی که اینجا تغییر کرده‌اند جایگزین می‌شوند: اول از آن‌ها "
        u"بسته بسازید (طراحی فرم، برگهٔ آخر) و بعد آن بسته را همان‌جا بخوانید.",
        u"To get them: Settings, Updates, Update from files. Forms that were changed here are replaced: put those into a "
        u"package first (Form designer, last page), and bring it back there afterwards.",
        u"للحصول عليها: الإعدادات، التحديثات، تحديث يدوي. تستبدل النماذج التي عدلت هنا: صدرها أولا في حزمة (مصمم النماذج، "
        u"الصفحة الأخيرة) ثم استوردها هناك بعد ذلك."};

// Which build a database is up to, and what that build brought. Builds with the same content bring nothing new.
struct Edition {
    QString moment, content;
};

Edition notedEdition(sqlserver::Connection& catalog, const char* name) {
    const auto row = catalog.select(
        sql("Select Top 1 DicValue, DicValue2 From Dictionary Where DicName=%s Order By DicValue Desc", name));
    return row.rowCount() > 0 ? Edition{row.text(0, 0), row.text(0, 1)} : Edition();
}

// A moment that lies ahead comes from a clock that was wrong, and orders nothing.
bool isLater(const Edition& noted, const Edition& ours) {
    const QString soon = QDateTime::currentDateTimeUtc().addMonths(1).toString(Qt::ISODate);
    const bool isWrong = noted.moment > soon && ours.moment <= soon;
    return noted.moment > ours.moment && !isWrong;
}

bool isNews(const Edition& ours, const Edition& noted) {
    return ours.content != noted.content && !isLater(noted, ours);
}

// A program that was built later, though from an older source, has been here. It must find a moment behind its own, or
// it would put its older views back.
void noteEdition(sqlserver::Connection& catalog, const char* name, const Edition& ours, const Edition& before) {
    const QDateTime other = QDateTime::fromString(before.moment, Qt::ISODate);
    const bool follows = isLater(before, ours) && other.isValid();
    const QString moment = follows ? other.addSecs(1).toString(Qt::ISODate) : ours.moment;
    if (catalog.run(sql("Update Dictionary Set DicValue=%s, DicValue2=%s Where DicName=%s", moment, ours.content, name))
            .rowsAffected == 0)
        catalog.run(
            sql("Insert Into Dictionary (DicName,DicValue,DicValue2) Values (%s,%s,%s)", name, moment, ours.content));
}

struct Update {
    Edition books, forms;
    QString script;
};

// "-- Edition MOMENT BOOKS FORMS brings …"; moment and contents are empty where there is no script.
Update readUpdate() {
    QFile file(starterFolder() + "/Update DB.sql");
    if (!file.open(QFile::ReadOnly)) return {};
    const QStringList words = QString::fromUtf8(file.readLine()).split(u' ');
    return {{words.value(2), words.value(3)}, {words.value(2), words.value(4)}, QString::fromUtf8(file.readAll())};
}

// The script names them all, as "insert into #Column values (N'Table',N'Column',N'definition'),…".
bool lacksColumns(sqlserver::Connection& books, const QString& script) {
    static const QRegularExpression named(QStringLiteral("\\(N'(\\w+)',N'(\\w+)',N'"));
    QSet<QString> tables, columns;
    for (qsizetype line = 0; (line = script.indexOf(u"insert into #Column values", line)) >= 0; ++line) {
        const QString list = script.mid(line, script.indexOf(u'\n', line) - line);
        for (const QRegularExpressionMatch& match : named.globalMatch(list)) {
            tables += sqlserver::unicodeLiteral(match.captured(1));
            columns += (match.captured(1) + u'.' + match.captured(2)).toLower();
        }
    }
    if (tables.isEmpty()) return false;
    const sqlserver::ResultSet found =
        books.select(sql("Select TABLE_NAME+'.'+COLUMN_NAME From INFORMATION_SCHEMA.COLUMNS Where TABLE_NAME In (%c)",
                         QStringList(tables.begin(), tables.end()).join(u',')));
    for (int row = 0; row < found.rowCount(); ++row) columns.remove(found.text(row, 0).toLower());
    return !columns.isEmpty();
}

enum class When { IfNeeded, Always };

// An index that can't be made fails by itself, which would end the transaction of a server in the network.
void bringUpToDate(sqlserver::Connection& books, const Update& update, const Edition& before, When when) {
    const qsizetype indexes = update.script.indexOf(u"-- Indexes\n");
    bool wasOlder = false;  // else a later moment is that of a newer program, which must find its own behind ours
    {
        sqlserver::Transaction whole(books);
        wasOlder = lacksColumns(books, update.script);
        if (when == When::IfNeeded && !wasOlder && !isNews(update.books, notedEdition(books, booksEdition)))
            return;  // another program was quicker
        books.run(update.script.left(indexes));
        noteEdition(books, booksEdition, {update.books.moment, unfinished}, {});
        whole.commit();
    }
    books.run(update.script.mid(indexes));
    noteEdition(books, booksEdition, update.books, wasOlder ? before : Edition());
}

// On a server in the network readers wait for writers unless the database says otherwise. That can be changed while
// nobody else has it open: the day's first opening does it.
void letReadersPass(sqlserver::Connection& books, const QString& catalog) {
    try {
        books.run(
            sql("If Exists (Select name From sys.databases Where name=%u And is_read_committed_snapshot_on=0) "
                "Alter Database %i Set Read_Committed_Snapshot On With No_Wait",
                catalog, catalog));
    } catch (const sqlserver::Error&) {
    }
}

// Another program may be at the same, which takes minutes in large books.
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

// A field takes 100 letters unless its form says otherwise. What the newer forms say counts at once, also in forms that
// the shop has changed and won't replace, but for fields of which somebody here has said something himself.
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

// Where books lacked something though their program was built later, the forms are as old as they were.
void doubtForms(const Edition& ours) {
    DmLocal().connection().run(sql("Update Dictionary Set DicValue2=%s Where DicName=%s And IsNull(DicValue2,'')<>%s",
                                   doubtful, formsEdition, ours.content));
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
    const Update update = readUpdate();
    const Edition noted = notedEdition(*books, booksEdition);
    const bool isOlder = isNews(update.books, noted);
    if (!isOlder && !lacksColumns(*books, update.script)) return;
    try {
        if (!isOlder) doubtForms(update.forms);
        waitForWork([&] { waitForTurn([&] { bringUpToDate(*books, update, noted, When::IfNeeded); }); });
    } catch (const sqlserver::Error& error) {
        ShowInfoBox(notUpdated.text() + u"\n\n"_qs + reasonOf(error));
    }
}

QString howToTakeNewerForms() {
    return howToTakeThem;
}

QStringList renewBooks(sqlserver::Connection& books) {
    const Update update = readUpdate();
    if (update.script.isEmpty()) return {};
    waitForWork([&] { bringUpToDate(books, update, notedEdition(books, booksEdition), When::Always); });
    QStringList names;  // the script begins with the list of them
    static const QRegularExpression name(QStringLiteral("\\(N'(\\w+)'\\)"));
    const qsizetype start = update.script.indexOf(u"insert into #Own");
    const QString list = update.script.mid(start, update.script.indexOf(u'\n', start) - start);
    for (const QRegularExpressionMatch& match : name.globalMatch(list)) names += match.captured(1);
    return names;
}

void tellAgainOfNewerForms() {
    DmLocal().connection().run(sql("Update Dictionary Set DicValue2=%s Where DicName=%s", doubtful, formsEdition));
}

void tellOfNewerForms() {
    if (session().CurrentUserSupervisor != 1 || !QFile::exists(starterFolder() + "/forms.dll")) return;
    sqlserver::Connection& main = DmLocal().connection();
    const Edition forms = readUpdate().forms, noted = notedEdition(main, formsEdition);
    if (!isNews(forms, noted) && noted.content != doubtful) return;
    noteEdition(main, formsEdition, forms, noted);
    try {
        takeLengths(main);
    } catch (const std::exception&) {  // a damaged file keeps nobody out; whoever takes the forms reads of it
    }
    const bool rightsDecide =
        TZyQuery(&main).ExecSQL("Select Top 1 MenuCode From MenuDesign Where MenuEventP1 Like '%SaveDocument#%'") > 0;
    ShowInfoBox(newerForms.text() + u' ' + howToTakeNewerForms() +
                (rightsDecide ? QString() : u"\n\n"_qs + whoCorrects.text()));
}

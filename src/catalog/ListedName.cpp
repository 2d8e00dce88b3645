#include "catalog/ListedName.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

constexpr int lastYearType = 5763102;  // type of the Dictionary row that names last year's books

// Years of one company are named alike, or one was opened from the other.
bool belongTogether(const QString& a, const QString& b) {
    return sameName(yearDatabaseName(a, {}), yearDatabaseName(b, {})) || wasOpenedFrom(a, b) || wasOpenedFrom(b, a);
}

// Listed paths that surely belong to the open company, and not to another company of the same name.
QStringList pathsOfCompany() {
    QStringList found{DmHesab().ServerDatabase},
        listed = mainQuery().ExecSQL(
            sql("Select Distinct AppPath From MenuProgram Where %c", entriesOfCompany(found.first())), "AppPath");
    for (qsizetype known = 0; known < found.size(); ++known)
        listed.removeIf([&](const QString& path) {
            const bool belongs = belongTogether(booksOf(found[known].trimmed()), booksOf(path.trimmed()));
            if (belongs) found << path;
            return belongs;
        });
    return found;
}

}  // namespace

QString booksOf(const QString& company) {
    return sameName(company, u"vok") ? QStringLiteral("VOK86") : company;
}

QString entriesOf(const QString& books) {
    return sameName(books, booksOf(QStringLiteral("VOK"))) ? sql("AppPath In ('VOK',%u)", books)
                                                           : sql("AppPath=%u", books);
}

QString entriesOfCompany(const QString& books) {
    const QString ours = entriesOf(books);
    return sql(
        "(IsNull(Company,'') In (Select Company From MenuProgram Where Company<>'' And %c) Or "
        "IsNull(Company,'')='' And ParentCode In (Select ParentCode From MenuProgram Where %c))",
        ours, ours);
}

bool areOfOneCompany(const QString& a, const QString& b) {
    const QString both = sql("Select 1 From MenuProgram Where %c And %c", entriesOf(a), entriesOfCompany(b));
    return !a.isEmpty() && DmLocal().connection().select(both).rowCount() > 0;
}

bool isYearOfOtherBooks(const QString& year, const QString& books) {
    const QString leadsHere = sql(
        "Select Max(Case When IsNull(AppPath,'')='' Or %c Then 1 Else 0 End) From MenuProgram Where YearName=%s And %c",
        entriesOf(books), year, entriesOfCompany(books));
    return DmLocal().connection().select(leadsHere).text(0, 0) == u"0";
}

QString yearDatabaseName(const QString& current, const QString& year) {
    static const QRegularExpression oldYear(QStringLiteral("[0-9]{4}$"));
    return QString(current).remove(oldYear) + year;
}

QString lastYearOf(sqlserver::Connection& books) {
    return TZyQuery(&books)
        .ExecSQLScaler(sql("Select DicValue From Dictionary Where DicType=%n", lastYearType), "DicValue")
        .trimmed();
}

bool wasOpenedFrom(const QString& books, const QString& others) {
    try {
        return sameName(lastYearOf(*DmLocal().server().connect(books)), others);
    } catch (const sqlserver::Error&) {  // the other books can't be read
        return false;
    }
}

void nameLastYear(sqlserver::Connection& books, const QString& database) {
    const int rows =
        TZyQuery(&books).RunSQL(sql("Update Dictionary Set DicValue=%u Where DicType=%n", database, lastYearType));
    if (rows == 0 && !database.isEmpty())  // the first programs had no such row
        books.run(sql("Insert Into Dictionary(DicType,DicValue) Values(%n,%u)", lastYearType, database));
}

void followShopName(const QString& before) {
    const QString name = optionText(u"CorporationName").trimmed();
    QString& title = session().ActiveCompanyTitle;
    if (name.isEmpty() || name == before) return;
    if (title.trimmed() == before) {
        for (const QString& path : pathsOfCompany())
            mainQuery().RunSQL(
                sql("Update MenuProgram Set Company=%u Where Company=%u And AppPath=%u", name, before, path));
        mainQuery().RunSQL(
            sql("Update Company Set ComName=%u Where ParentCode=0 And ComName=%u And Not Exists(Select * From "
                "MenuProgram Where Company=%u)",
                name, before, before));
        title = name;
    }
    services().definitions->run("RefreshCaption", {}, {}, {});
}

void closeOtherYears() {
    static constexpr Phrase followed{
        u"«دسترسی جداگانه کاربران» در سال‌های دیگر این شرکت هم روشن شد",
        u"\"Rights per user\" is on in this company's other years, too",
        u"«صلاحيات المستخدمين» مفعلة في سنوات الشركة الأخرى أيضا"},
        unreachable{
            u"دفترهای سال %1 اکنون باز نمی‌شود. «دسترسی جداگانه کاربران» را بعدا در خود آن سال روشن کنید",
            u"The books of %1 can't be opened now. Switch \"Rights per user\" on there later",
            u"لا يمكن فتح دفاتر سنة %1 الآن. فعّل «صلاحيات المستخدمين» فيها لاحقا"};
    int closed = 0;
    QStringList stillOpen, told;
    for (const QString& path : pathsOfCompany()) {
        const QString year = sql("Select Max(YearName) YearName From MenuProgram Where %c", entriesOf(path));
        try {
            const auto books = DmLocal().server().connect(booksOf(path.trimmed()));
            closed += TZyQuery(books.get())
                          .RunSQL(sql("Update Dictionary Set DicValue=%u Where DicName='UserControl' And DicValue='no'",
                                      optionText(u"UserControl")));
        } catch (const sqlserver::Error&) {
            stillOpen << mainQuery().ExecSQLScaler(year, "YearName").trimmed();
        }
    }
    if (closed > 0) told << followed.text();
    if (!stillOpen.isEmpty()) told << unreachable.text().arg(stillOpen.join(QStringLiteral(", ")));
    if (!told.isEmpty()) ShowAlert(told.join(u'\n'));
}

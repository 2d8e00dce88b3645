/*
 * Works out which list entries and databases belong to one company, and carries its name and its
 * user rights across its years. entriesOf and entriesOfCompany give SQL conditions that other
 * queries build in. As a name may be shared by two companies, pathsOfCompany keeps just the
 * entries that belongTogether links to the given books. yearsOfCompany sorts those by year, and
 * the functions for rights take the newest year from it.
 */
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
    // Shop2023 and Shop2024 both shorten to Shop and match. The names are compared first because
    // wasOpenedFrom has to connect to a database, which is then needed only for names that differ.
    return sameName(yearDatabaseName(a, {}), yearDatabaseName(b, {})) || wasOpenedFrom(a, b) || wasOpenedFrom(b, a);
}

// Listed paths that surely belong to the company of these books, and not to another company of the same name.
QStringList pathsOfCompany(const QString& books) {
    // found must be declared first, since the query for listed already uses it.
    QStringList found{books},
        listed = mainQuery().ExecSQL(
            sql("Select Distinct AppPath From MenuProgram Where %c", entriesOfCompany(found.first())), "AppPath");
    // found grows while it is walked, so the loop goes by index. This follows chains: if B was
    // opened from the given books and C from B, C is found once B's turn comes. Each match leaves
    // listed, so the search ends.
    for (qsizetype known = 0; known < found.size(); ++known)
        listed.removeIf([&](const QString& path) {
            const bool belongs = belongTogether(booksOf(found[known].trimmed()), booksOf(path.trimmed()));
            if (belongs) found << path;
            return belongs;
        });
    return found;
}

// Databases of a company's years that are here, the newest first.
QStringList yearsOfCompany(const QString& books) {
    // Sorted downwards by year name, compared as text. A multimap keeps two databases of the same
    // year.
    std::multimap<QString, QString, std::greater<>> byYear;
    for (const QString& path : pathsOfCompany(books))
        byYear.emplace(
            mainQuery()
                .ExecSQLScaler(sql("Select Max(YearName) As Year From MenuProgram Where %c", entriesOf(path)), "Year")
                .trimmed(),
            booksOf(path.trimmed()));
    QStringList databases;
    // Paths may lead to the same database, as VOK and VOK86 do, so repeats are dropped, as are
    // databases that the server doesn't have.
    for (const auto& [year, database] : byYear)
        if (!databases.contains(database, Qt::CaseInsensitive) && DmLocal().server().hasCatalog(database))
            databases << database;
    return databases;
}

// Books that can't be read open nothing to everybody.
QString rightsIn(const QString& books) {
    try {
        const auto connection = DmLocal().server().connect(books);
        // An empty result stands both for books without this row and for books that can't be read.
        return TZyQuery(connection.get())
            .ExecSQL("Select DicValue From Dictionary Where DicName='UserControl' Order By DicCode Desc", "DicValue")
            .value(0)
            .trimmed();
    } catch (const sqlserver::Error&) {
        return {};
    }
}

}  // namespace

QString booksOf(const QString& company) {
    return sameName(company, u"vok") ? QStringLiteral("VOK86") : company;
}

QString entriesOf(const QString& books) {
    // The counterpart of booksOf: books that the list may name in two ways have to be found under
    // both.
    return sameName(books, booksOf(QStringLiteral("VOK"))) ? sql("AppPath In ('VOK',%u)", books)
                                                           : sql("AppPath=%u", books);
}

QString entriesOfCompany(const QString& books) {
    const QString ours = entriesOf(books);
    // The outer brackets let callers add further conditions with And. Named entries are matched by
    // company name, nameless ones by the ParentCode of an entry that leads to these books.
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
    // Gives 1 as soon as one entry of that year has no path or leads to these books, and 0 when
    // all lead elsewhere. Without an entry for the year, Max yields NULL rather than 0.
    const QString leadsHere = sql(
        "Select Max(Case When IsNull(AppPath,'')='' Or %c Then 1 Else 0 End) From MenuProgram Where YearName=%s And %c",
        entriesOf(books), year, entriesOfCompany(books));
    return DmLocal().connection().select(leadsHere).text(0, 0) == u"0";
}

QString yearDatabaseName(const QString& current, const QString& year) {
    static const QRegularExpression oldYear(QStringLiteral("[0-9]{4}$"));
    // Removes four digits at the very end only: Shop2023 with 2024 becomes Shop2024, and Shop with
    // 2024 becomes the same.
    return QString(current).remove(oldYear) + year;
}

QString lastYearOf(sqlserver::Connection& books) {
    return TZyQuery(&books)
        .ExecSQLScaler(sql("Select DicValue From Dictionary Where DicType=%n", lastYearType), "DicValue")
        .trimmed();
}

bool wasOpenedFrom(const QString& books, const QString& others) {
    try {
        // The connection lasts until the end of this statement, which is long enough for
        // lastYearOf to read from it.
        return sameName(lastYearOf(*DmLocal().server().connect(books)), others);
    } catch (const sqlserver::Error&) {  // the other books can't be read
        return false;
    }
}

void nameLastYear(sqlserver::Connection& books, const QString& database) {
    const int rows =
        TZyQuery(&books).RunSQL(sql("Update Dictionary Set DicValue=%u Where DicType=%n", database, lastYearType));
    // An empty name needs no new row, as lastYearOf reads a missing row as "".
    if (rows == 0 && !database.isEmpty())  // the first programs had no such row
        books.run(sql("Insert Into Dictionary(DicType,DicValue) Values(%n,%u)", lastYearType, database));
}

void followShopName(const QString& before) {
    const QString name = optionText(u"CorporationName").trimmed();
    QString& title = session().ActiveCompanyTitle;
    if (name.isEmpty() || name == before) return;
    // A title that differs from the old shop name is the books' own and stays, though the caption
    // is still refreshed below.
    if (title.trimmed() == before) {
        for (const QString& path : pathsOfCompany(DmHesab().ServerDatabase))
            mainQuery().RunSQL(
                sql("Update MenuProgram Set Company=%u Where Company=%u And AppPath=%u", name, before, path));
        // Has to follow the renaming of the entries: the old name is replaced here, and in
        // Dictionary below, only once no entry bears it any more. If another company still does,
        // both rows keep it.
        mainQuery().RunSQL(
            sql("Update Company Set ComName=%u Where ParentCode=0 And ComName=%u And Not Exists(Select * From "
                "MenuProgram Where Company=%u)",
                name, before, before));
        mainQuery().RunSQL(
            sql("Update Dictionary Set DicValue=%u Where DicName=%s And DicValue=%u And Not Exists(Select * From "
                "MenuProgram Where Company=%u)",
                name, companyWithDeletedBooks, before, before));
        title = name;
    }
    services().definitions->run("RefreshCaption", {}, {}, {});
}

QString rightsOfNewestYear(const QString& books) {
    const QStringList years = yearsOfCompany(books);
    return years.isEmpty() ? QString() : rightsIn(years.first());
}

void leaveRightsBehind(const QString& books) {
    const QStringList years = yearsOfCompany(books);
    // Rights pass on only from the newest year, and only if there is an older one to take them.
    if (years.size() < 2 || !sameName(years.first(), books)) return;
    // Read from the books themselves, so this has to run before they are deleted. If they can't be
    // read, rights is empty rather than "no", and setRights turns that into "yes".
    const QString rights = rightsIn(books);
    if (sameName(rights, u"no")) return;
    try {
        setRights(*DmLocal().server().connect(years[1]), rights);
    } catch (const sqlserver::Error&) {  // damaged books need a restore, which asks whether everybody may do everything
    }
}

void setRights(sqlserver::Connection& books, const QString& rights) {
    // The condition on 'no' is what protects rights that are already limited; on such books the
    // statement changes nothing.
    books.run(sql("Update Dictionary Set DicValue=%u Where DicName='UserControl' And DicValue='no'",
                  rights.isEmpty() ? QStringLiteral("yes") : rights));
}

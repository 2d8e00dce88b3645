/*
 * Lists the companies a user may open, proposes a fiscal year, tests whether books can be read,
 * and switches the program from one set of books to another. The listing functions all go through
 * listCompanies, so they see the same active entries in the same order. Opening relies on the
 * session: rememberCompany has to run before openBooks, because the working date is worked out
 * from ActiveYear. openBooks then opens the database and calls workOn, which derives the working
 * date and month. closeBooks ends what openBooks began.
 */
#include "shell/company/Companies.h"

#include "admin/backup/Restore.h"
#include "admin/update/BooksUpdate.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FiscalYear.h"
#include "catalog/Languages.h"
#include "catalog/ListedName.h"
#include "catalog/OwnQueries.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/start/Login.h"
#include "sqlserver/Error.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/TextRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int longestPart = 40, companyCodeWidth = 20;

constexpr Phrase cannotOpen{u"اطلاعات «%1» باز نمی‌شود", u"The books of %1 can't be opened",
                            u"تعذر فتح بيانات «%1»"},
    notHere{u"این دفاتر روی این رایانه نیستند.", u"They are not on this computer.",
            u"هذه الدفاتر ليست على هذا الحاسوب."},
    otherYear{u"%1 در این سال مالی (%2 تا %3) نیست", u"%1 is not in this fiscal year (%2 to %3)",
              u"%1 ليس في هذه السنة المالية (%2 إلى %3)"},
    restoreQuestion{u"نسخهٔ پشتیبان بازیابی شود؟", u"Restore a backup?", u"هل تريد استعادة نسخة احتياطية؟"};

QString shortPart(const QString& text) {
    return text.trimmed().left(longestPart);
}

// A year name that is no number, or is 0, gives the current solar year, so ActiveYear is usable as
// a number afterwards. " 1402 " gives "1402".
QString yearOf(const QString& yearName) {
    const QString year = yearName.trimmed();
    return year.toInt() == 0 ? QString::number(shamsiDay(QDate::currentDate()).year) : year;
}

// Line 5 of the service file, right-aligned as the service expects it.
QString companyCode() {
    const QStringList lines = markerLines(Marker::WebService);
    return lines.size() < 5 ? QString() : PadLeftText(lines[4].trimmed(), companyCodeWidth);
}

CompanyEntry readCompany(const TZyQuery& row, const CaptionTable& captions) {
    CompanyEntry company{row.integer(u"MenuNum"), row.integer(u"AppImage"), captions.shown(0, row.text(u"Application")),
                         row.text(u"Company"),    row.text(u"YearName"),    row.text(u"AppForm"),
                         row.text(u"AppPath"),    row.text(u"ShortCut"),    row.text(u"Price")};
    company.look.FontName = row.text(u"MenuFont").trimmed();
    company.look.FontSize = row.integer(u"MenuFontSize");
    company.look.FontStyle = row.text(u"MenuFontStyle");
    company.look.Color = row.integer(u"MenuFontColor");
    return company;
}

constexpr int firstGregorianYear = 1900;

// Dates are stored in the calendar of the books, whatever was chosen at the start.
QString startDateInBooksOf(int year) {
    // A leading 2 marks the chosen date as Gregorian, a year below 1900 marks the books as solar,
    // and both must hold for a conversion. For books of 1403 the date 2024/03/25 becomes
    // 1403/01/06; for books of 2024 it stays as it is.
    const QString chosen = session().StartWorkingDate;
    return chosen.startsWith(u'2') && year < firstGregorianYear ? MiladiTextToShamsiText(chosen) : chosen;
}

bool holdsWorkingDate(const CompanyEntry& company) {
    const int year = company.YearName.toInt();
    const QString date = startDateInBooksOf(year);
    // Comes before the connection, so that books of distant years cost no round trip. For 1403,
    // dates from 1402 to 1404 go on to the query, since a fiscal year may start or end in a
    // neighbouring calendar year.
    if (std::abs(date.left(4).toInt() - year) > 1) return false;  // too far away for any fiscal year
    try {
        const auto books = DmLocal().server().connect(booksOf(company.AppPath.trimmed()));
        const sqlserver::ResultSet days = books->select(
            sql("Select AzTarikh,TaTarikh From [Year] Where YearNum=%n And AzTarikh<>'' And TaTarikh<>''", year));
        // Dates are compared as text, which follows the calendar as long as year, month and day
        // have fixed widths and leading zeros. Both end days belong to the year.
        if (days.rowCount() > 0) return days.text(0, 0).trimmed() <= date && date <= days.text(0, 1).trimmed();
    } catch (const sqlserver::Error&) {  // unreadable books are told of when somebody opens them
    }
    // Reached when the books gave no first and last day or could not be read: then the calendar
    // year alone decides.
    return date.left(4).toInt() == year;
}

// New books may be entered before their year begins.
QString firstWorkingDate() {
    const QString opening =
        companyQuery().ExecSQLScaler("Select DicValue From Dictionary Where DicName='NewDate'", "DicValue");
    // The later of the two dates, compared as text. Without a stored NewDate the empty text sorts
    // first and the start date stands. With the start at 1402/12/20 and NewDate 1403/01/01, work
    // begins on 1403/01/01.
    return std::max(startDateInBooksOf(session().ActiveYear.toInt()), opening.trimmed());
}

// In the calendar of the books. Rows are stamped with it, and payroll starts from it.
QString monthOf(const QString& date) {
    // With GregorianDateMode set, a Gregorian date keeps its own month. Otherwise it is converted
    // before the two digits after the year are cut out: 1403/07/15 gives "07".
    const bool converts = date.startsWith(u'2') && !session().GregorianDateMode;
    return (converts ? MiladiTextToShamsiText(date) : date).mid(5, 2);
}

}  // namespace

QString CompanyEntry::caption() const {
    if (isSeparator()) return QStringLiteral("-");
    const QString name = shortPart(Application) + QLatin1Char(' ') + shortPart(Company);
    if (session().DefaultAccountFlag == 1) return name + QLatin1Char('#') + Price.trimmed();
    const QString year = shortPart(YearName);
    return (name + QLatin1Char(' ') + (year == QLatin1String("0") ? QString() : year)).trimmed();
}

// An empty filter field adds no condition. The text may match in any of three columns, while the
// year must match as a whole. Callers that take the first match depend on the order given here.
std::vector<CompanyEntry> listCompanies(const CompanyFilter& filter) {
    QString where = sql("ParentCode=%n and ComActive=1", session().CurrentUserId);
    if (!filter.text.isEmpty()) {
        const QString part = QLatin1Char('%') + filter.text + QLatin1Char('%');
        where += sql(" and (AppForm like %u Or Company Like %u Or Application Like %u)", part, part, part);
    }
    if (!filter.year.isEmpty()) where += sql(" and YearName=%s", filter.year);
    TZyQuery query = mainQuery();
    std::vector<CompanyEntry> found;
    const CaptionTable captions(u"MenuProgram");
    query.ExecSQL(sql("Select * From MenuProgramOrder where %c Order By ParentCode,Sorting,MenuNum", where));
    for (; !query.atEnd(); query.next()) found.push_back(readCompany(query, captions));
    return found;
}

std::map<QString, QStringList> listYears() {
    std::map<QString, QStringList> years;
    for (const CompanyEntry& company : listCompanies()) {
        const QString year = company.YearName.trimmed(), name = company.Company.trimmed();
        if (company.isSeparator() || year.isEmpty() || year == u"0") continue;
        // Several entries may carry the same company name in one year; the name is listed once.
        if (QStringList& names = years[year]; !names.contains(name)) names << name;
    }
    return years;
}

// The first entry in menu order whose year holds the working date wins. Until one is found, the
// greatest year so far is kept as the fallback, compared as text: "1403" beats "1402".
QString proposedYear() {
    QString newest;
    for (const CompanyEntry& company : listCompanies()) {
        const QString year = company.YearName.trimmed();
        if (company.isSeparator() || year.toInt() == 0) continue;
        if (holdsWorkingDate(company)) return year;
        newest = std::max(newest, year);
    }
    return newest;
}

// Several years may share one database: the open one stays.
std::optional<CompanyEntry> companyOf(const QString& catalog) {
    std::optional<CompanyEntry> found;
    for (const CompanyEntry& company : listCompanies()) {
        if (company.isSeparator() || !sameName(company.AppPath.trimmed(), catalog.trimmed())) continue;
        // The first match is kept unless a later one is the open entry. If entries 5 and 7 share a
        // database, 7 is returned while 7 is open, and 5 in any other case.
        if (!found || QString::number(company.MenuNum) == session().ActiveMenuNum) found = company;
    }
    return found;
}

bool reachBooks(CompanyEntry& company) {
    const QString catalog = booksOf(company.AppPath.trimmed());
    QString text = cannotOpen.text().arg(company.caption()) + u'\n';
    bool restorable = session().CurrentUserSupervisor == 1;
    try {
        // Reading a table shows more than a connection would: the catalog must exist and its
        // Dictionary must be readable.
        DmLocal().server().connect(catalog)->run(QStringLiteral("Select count(DicValue) From Dictionary"));
        return true;
    } catch (const sqlserver::Error& error) {
        using enum sqlserver::ErrorKind;
        const bool isAway = error.kind() == Unreachable;
        // An unreachable server isn't asked whether it has the catalog, as that would need the
        // same connection. "Not on this computer" is said when the server answers but lacks the
        // catalog.
        text += isAway || DmLocal().server().hasCatalog(catalog) ? reasonOf(error) : notHere.text();
        // A backup would not help against a server that is away, a busy database or a lack of
        // room, so the offer is limited to other errors, and to supervisors.
        restorable = restorable && !isAway && error.kind() != Busy && !lacksRoom(error);
    }
    if (!restorable) return ShowInfoBox(text), false;
    if (!confirm(text + u'\n' + restoreQuestion.text(), {}, BoxIcon::Error) || !RestoreLostDatabase(catalog))
        return false;
    // The entry is read again by its MenuNum, since the restore may have changed its row. If it is
    // no longer listed, the caller keeps the old values.
    for (const CompanyEntry& listed : listCompanies())
        if (listed.MenuNum == company.MenuNum) company = listed;
    return true;
}

void rememberCompany(const CompanyEntry& company) {
    Session& current = session();
    current.ActiveYear = yearOf(company.YearName);
    current.ActiveMenuNum = QString::number(company.MenuNum);
    current.ActiveAppPath = company.AppPath.trimmed();
    current.WebServiceCompanyCode = companyCode();
    current.StartFormName = company.AppForm.trimmed();
    current.ProgramName = company.Application.trimmed();
    current.ActiveCompanyTitle = company.Company.trimmed();
}

// The order matters: updateBooks runs before the program opens the database, and workOn after it,
// because it reads NewDate from the open books.
void openBooks(const QString& catalog) {
    session().CurrentDatabaseName = catalog;
    DmLocal().SetSysOptions();
    updateBooks(booksOf(catalog));
    DmHesab().OpenDataBase(booksOf(catalog));
    workOn(session().StartWorkingDate);
    markLoggedOn();
    session().MasterDateFrom = DmLocal().GetOption(QStringLiteral("MDateFrom")).trimmed();
    session().MasterDateTo = DmLocal().GetOption(QStringLiteral("MDateTo")).trimmed();
}

// StartWorkingDate keeps the date as it was chosen, so that it can be converted afresh for other
// books. WorkingDate and ActiveMonth are derived from it, in that order, and need open books.
void workOn(const QString& date) {
    session().StartWorkingDate = date;
    session().WorkingDate = firstWorkingDate();
    session().ActiveMonth = monthOf(session().WorkingDate);
}

// A slip at the start would book the day's papers in another year, and so would a program that stays open over New
// Year.
void tellOfOtherYear(const QString& date) {
    // Without both end days nothing is said. The date must be in the calendar of the stored year,
    // as the comparison is by text. The working date itself is left unchanged.
    const DayRange year = storedYear();
    if (!year.from.isEmpty() && !year.to.isEmpty() && (date < year.from || date > year.to))
        ShowAlertErr(otherYear.text().arg(date, year.from, year.to));
}

// logOff runs while the database is still open, mirroring openBooks, which opens it before
// markLoggedOn.
void closeBooks() {
    logOff();
    DmHesab().CloseDataBase();
}

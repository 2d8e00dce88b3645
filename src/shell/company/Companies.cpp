#include "shell/company/Companies.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "shell/start/Login.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int longestPart = 40, companyCodeWidth = 20;

QString shortPart(const QString& text) {
    return text.trimmed().left(longestPart);
}

QString yearOf(const QString& yearName) {
    const QString year = yearName.trimmed();
    return year.toInt() == 0 ? DateToCalendarText(QDate::currentDate()).left(4) : year;
}

// Line 5 of the service file, right-aligned as the service expects it.
QString companyCode() {
    const QStringList lines = markerLines(Marker::WebService);
    return lines.size() < 5 ? QString() : lines[4].trimmed().right(companyCodeWidth).rightJustified(companyCodeWidth);
}

CompanyEntry readCompany(const TZyQuery& row) {
    return {row.integer(u"MenuNum"), row.integer(u"AppImage"), row.text(u"Application"),
            row.text(u"Company"),    row.text(u"YearName"),    row.text(u"AppForm"),
            row.text(u"AppPath"),    row.text(u"ShortCut"),    row.text(u"Price")};
}

}  // namespace

QString CompanyEntry::caption() const {
    if (isSeparator()) return QStringLiteral("-");
    const QString name = shortPart(Application) + QLatin1Char(' ') + shortPart(Company);
    if (session().DefaultAccountFlag == 1) return name + QLatin1Char('#') + Price.trimmed();
    const QString year = shortPart(YearName);
    return (name + QLatin1Char(' ') + (year == QLatin1String("0") ? QString() : year)).trimmed();
}

std::vector<CompanyEntry> listCompanies(const CompanyFilter& filter) {
    QString where = sql("ParentCode=%n and ComActive=1", session().CurrentUserId);
    if (!filter.text.isEmpty()) {
        const QString part = QLatin1Char('%') + filter.text + QLatin1Char('%');
        where += sql(" and (AppForm like %u Or Company Like %u Or Application Like %u)", part, part, part);
    }
    if (!filter.year.isEmpty()) where += sql(" and YearName=%s", filter.year);
    TZyQuery& query = DmLocal().QryYear;
    std::vector<CompanyEntry> found;
    query.ExecSQL(sql("Select * From MenuProgramOrder where %c", where));
    for (; !query.atEnd(); query.next()) found.push_back(readCompany(query));
    query.close();
    return found;
}

QStringList listYears() {
    QStringList years = DmLocal().QryYear.ExecSQL(
        sql("Select YearName From MenuProgramOrder where ParentCode=%n and ComActive=1 group by YearName",
            session().CurrentUserId),
        QStringLiteral("YearName"));
    for (QString& year : years) year = year.trimmed();
    years.removeAll(QString());
    years.removeAll(QStringLiteral("0"));
    return years;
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

void openBooks(const QString& catalog) {
    session().CurrentDatabaseName = catalog;
    DmLocal().OpenDataBase(catalog);
    DmLocal().SetSysOptions();
    const bool mainCatalog = catalog.compare(QLatin1String("vok"), Qt::CaseInsensitive) == 0;
    DmHesab().OpenDataBase(mainCatalog ? QStringLiteral("VOK86") : catalog);
    session().DefaultCompanyFlag = mainCatalog;
}

void closeBooks() {
    logOff();
    DmLocal().CloseDataBase();
    DmHesab().CloseDataBase();
}
